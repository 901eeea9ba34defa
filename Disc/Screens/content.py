"""What can be bought for coins and money: lists of some places, the middle one of which is chosen at first."""
from nodes import *


LIT, SHADED = [128, 70, 100], [98, 52, 48]  # of a row, and what is taken from that


def shelf(kind, wide, places):
    """Pictures, names and prices, and the rows that tell the game where they are. The list runs round: with fewer
    things than places some would be seen twice. The game halves the colour of the chosen back. So backs take from the
    light of what lies below them, and the chosen row is the brightest."""
    left, right = -250, 250
    lit, backs, nodes, rows = [], [], [], []
    for i in range(places):
        name, y = f"{kind} {i + 1}", 14 + 54 * ((places - 1) / 2 - i)  # what she says stands below them
        lit.append(patch(f"{name} Lit", "tile", 0, y, right - left, 50, 18, colour=LIT))
        backs.append(patch(f"{name} Back", "tile", 0, y, right - left, 50, 18, blendMode="subtract"))
        nodes += [picture(f"{name} Picture", "panel", left + 40, y, wide, 42),
                  text(f"{name} Name", left + 78, y, 300, 34, align=LEFT),
                  text(f"{name} Price", right - 18, y, 130, 34, align=RIGHT, colour=GOLD)]
        rows.append({"background": f"{name} Back", "picture": f"{name} Picture", "name": f"{name} Name",
                     "price": f"{name} Price"})
    return [*lit, holder(f"{kind} Shade", backs, colour=SHADED), *nodes], rows


def arrows(prefix=""):
    return [picture(f"{prefix}Up Arrow", "arrow_up", 282, 60, 40),
            picture(f"{prefix}Down Arrow", "arrow_down", 282, -60, 40)]


def prompts(left, right):
    """Two on one band: a name for each, its place and its text."""
    return [picture("Prompt Band", "band", 0, HELP, 620, 36, priority=81),
            *[text(name, x, HELP, 320, 34, key, priority=82) for name, x, key in (left, right)]]


def money(icon, name):
    return [counter(name, icon, 236, 190, 120), text(name, 252, 190, 80, 34)]


def buy_menu():
    """Bastian sends her for a song. At first one is chosen that is hers already: nobody is asked before she pays."""
    stamps = [{"kind": 0, "decal": 2 + i, "icon": f"pick_{name}"}
              for i, name in enumerate(("spark", "flower", "butterfly", "moon"))]
    palettes = [{"kind": 2, "colourPalette": i, "icon": f"palette_{i}"} for i in range(2, 6)]
    ringtone = {"kind": 3, "ringtone": 2, "icon": "T_HUD_PhoneRing_Icon"}
    cover = {"kind": 4, "facia": 1, "icon": "t_fascia_citrus"}
    tracks = [{"kind": 1, "musicTrack": i, "icon": "music_icon"} for i in (0, 2, 3)]
    nodes, rows = shelf("Goods", 42, places=5)
    return [
        overlays("Cart Set", [
            fill("Cart Shade", [14, 9, 26, 80]), heading("Cart Heading", "CART", 190, 300, -60),
            *money("icon_money", "Style Points"), *nodes, *arrows(),
            *prompts(("Cart Help", -130, "CART_HELP"), ("Context Preview", 180, "CART_LISTEN"))]),
        table("Goods", "Buy Menu Inventory DT Header", [*tracks, *stamps, *palettes, ringtone, cover]),
        table("Cart", "Buy Menu DT Header", rows, entityClass={"Buy Menu Manager": {"items": "Goods"}})]


def gallery():
    pictures = [{"item": i, "icon": f"art_{i}", "picture": f"art_{i}", "sector": "Art Image", "scale": 1.0}
                for i in range(4)]
    nodes, rows = shelf("Art", 56, places=3)
    return [
        *view("museum"),
        overlays("Selection Overlay Set", [
            heading("Gallery Heading", "GALLERY", 190, 240), *money("icon_token", "Token Counter"),
            *nodes, *arrows("Gallery "), help_line("Gallery View", "GALLERY_BUY", 310, x=-155)]),
        overlays("Art Image Overlay Set", [picture("Image Overlay", "backdrop", 0, 0, 640, 480)], visible=False),
        overlays("Gallery Prompts", [help_line("Gallery Exit", "GALLERY_EXIT", 310, x=155)]),  # also below a picture
        table("Art", "Art Gallery Manager Info DT Header", pictures),
        table("Gallery", "Art Gallery Manager DT Header", rows, entityClass={"Art Gallery Manager": {"items": "Art"}})]


def cinema():
    films = [{"item": i, "icon": f"film_{name}", "video": video, "name": f"FILM_{name.upper()}"}
             for i, (name, video) in enumerate((("city", "city"), ("glimz", "premiere"), ("seasons", "MV")))]
    nodes, rows = shelf("Film", 56, places=3)
    # Hers of four hearts is put there by the game.
    tokens = picture("Token Icon", "tokens", -42, 0, 34, rightU=0.332, bottomV=0.332)
    return [
        *view("movies"),
        overlays("Cinema Overlay Set", [
            heading("Cinema Heading", "CINEMA", 190, 240),
            patch("Token Counter Background", "capsule", 236, 190, 120, 36, 18, [tokens]),
            money("icon_token", "Token Counter")[1], *nodes, *arrows("Cinema "),
            *prompts(("Cinema Play", -110, "CINEMA_BUY"), ("Cinema Exit", 110, "CINEMA_EXIT"))]),
        table("Films", "Cinema Video List DT Header", films),
        table("Cinema", "Cinema DT Header", rows, entityClass={"Cinema Manager": {"items": "Films"}})]


def write():
    world("BuyMenu", "What Bastian's cart sells.", {"World": buy_menu()})
    world("Gallery", "Pictures, for coins.", {"World": gallery(), "Art Image": []})
    world("Cinema", "Films, for coins.", {"World": cinema()})
