"""The pets' show in the tent: its points and the two pages at its end. And the certificate that hangs at home."""
from nodes import *
from posing import PET_NODES

BREEDS = (
    "beagle", "labrador", "dalmatian", "corgi", "husky", "pug", "bulldog", "poodle", "terrier",
    "tabby", "tuxedo", "calico", "british", "siamese", "panther", "leopard", "persian", "forest",
)
PICTURES = ["i_" + breed for breed in BREEDS]
ROSETTES = [f"PetCertificateRosette{colour}" for colour in ("Gold", "Silver", "Bronze", "Red", "Green")]


# ---- The show. Its pages lie above the subtitles, for somebody comments on it, and below the name of the task. Right of
# them the pet sits on its step.
PAGE, WIDTH = -130, 368


def score():
    return overlays("Show Score Set", [
        counter("Show Score", "spinner", 217, 188, 116, "Show Score Frame"),
        text("Show Score", 264, 188, 76, 34, align=RIGHT)], visible=True)


def title(name):
    board = heading(name, None, 143, WIDTH, x=PAGE)
    board.children[0]["scale"] = 1.1
    return board


def ranking():
    rows = []
    for i, rosette in enumerate(ROSETTES):
        y, name = 92 - 38 * i, f"Show Row {i + 1}"
        rows += [patch(name + " Glow", "choice", PAGE, y, WIDTH - 20, 38, 18),
                 picture(name + " Picture", PICTURES[i], PAGE - 155, y, 36),
                 text(name + " Text", PAGE, y, 274, 34, scale=0.9, colour=BERRY),
                 picture(name + " Rosette", rosette, PAGE + 155, y, 36)]
    return overlays("Show Ranking", [
        patch("Show Ranking Panel", "card", PAGE, 22, WIDTH, 232, 24),
        title("Show Ranking Title"), *rows])


def results():
    """The pet itself is seen, with all that it wears, so no picture of its breed is."""
    pet = [picture("Show Pet Picture", PICTURES[0], PAGE, 0, 20, colour=[127, 127, 127, 0]),
           text("Show Pet Name", PAGE, 84, 230, 34, scale=1.1, colour=PINK)]
    told = [text(name, PAGE, y, 310, 34, colour=BERRY) for name, y in (
        ("Show Place", 46), ("Show Tricks", 10), ("Show Lists", -26), ("Show Prize", -66))]
    return overlays("Show Results", [
        patch("Show Results Panel", "card", PAGE, 22, WIDTH, 232, 24), *pet,
        title("Show Results Title"),
        picture("Show Pet Rosette", ROSETTES[0], PAGE + 140, 78, 70), *told,
        picture("Show Prize Picture", "icon_money", PAGE + 100, -66, 34)])


def pages_help():
    """While somebody comments on them, B only ends that."""
    pages, lines = {"any": [seen("Show Ranking"), seen("Show Results")]}, []
    for name, key, voice in (("Show Comment Help", "PETSHOW_NEXT", "IsVoicePlaying"),
                             ("Show Pages Help", "PETSHOW_HELP", "not IsVoicePlaying")):
        lines.append(help_line(name, key))
        yield from seen_while([name, f"{name} Band"], {"all": [pages, voice]})
    hide(lines)
    yield overlays("Show Help Set", lines, visible=True)


def manager():
    entrants = [{"picture": f"{row} Picture", "highlight": f"{row} Glow", "text": f"{row} Text",
                 "rosette": f"{row} Rosette"} for row in numbered("Show Row", len(ROSETTES))]
    settings = {
        "prizes": [400, 240, 120], "endPlace": "Ring Steps", "leaveLine": 3139, "farewellLine": 3139,  # none: he calls after her
        "results": "Show Results", "heading": "Show Results Title Text", "picture": "Show Pet Picture",
        "breed": "Show Pet Name", "rosette": "Show Pet Rosette", "place": "Show Place", "poses": "Show Tricks",
        "poseLists": "Show Lists", "prize": "Show Prize",
        "ranking": "Show Ranking", "rankingHeading": "Show Ranking Title Text", "entrants": entrants,
        "petPictures": PICTURES, "championPicture": "pet_champion",
        "display": PET_NODES | {"moneyFrame": "Show Score Frame", "money": "Show Score"}}
    return make("group", "Pet Show", capacity=1, entityClass={"Pet Competition Manager": settings}, visible=True)


# ---- The certificate


def prizes():
    """What the pet may still win is seen faintly below what it has won, and over its stars what they are for: many
    treats, something to wear, a show."""
    faint = [127, 127, 127, 24]
    reasons = "i_treats_many", "i_pet_party_hat", ROSETTES[0]
    return [*[picture(f"Star Place {i + 1}", "spinner", -50 + 50 * i, -116, 46, colour=faint) for i in range(3)],
            *[picture(f"Star For {i + 1}", reason, -50 + 50 * i, -152, 30) for i, reason in enumerate(reasons)],
            *[picture(f"Rosette Place {i + 1}", ROSETTES[-1], 170 + 66 * i, -122, 62, colour=faint) for i in range(3)]]


def certificate():
    paper = make("textureoverlay", "Certificate Paper", texture="backdrop", width=640, height=480,
                 entityClass={"PetCertificateOverlay": {"petPictures": PICTURES}})
    return overlays("Certificate", [
        paper, patch("Certificate Card", "card", 0, 6, 480, 340, 24),
        heading("Certificate Title", "CERTIFICATE", 176, 300),
        patch("Certificate Frame", "tile", -130, 30, 160, 160, 16, prizes()),
        picture("Pet Icon", PICTURES[0], -130, 30, 136),
        text("Pet Name", 102, 96, 230, 44, scale=1.1, colour=PINK),
        text("Pet Breed", 102, 34, 250, 76, scale=0.8, colour=BERRY, wrap=True, alignY=1),
        text("Pet Gender", 102, -32, 250, 50, scale=0.8, colour=BERRY, wrap=True, alignY=1),
        text("No Pet Yet", 102, 44, 220, 150, "CERTIFICATE_WAITS", colour=BERRY, wrap=True, alignY=1, visible=False),
        *[picture(f"Star {i + 1}", "spinner", -180 + 50 * i, -86, 46) for i in range(3)],
        *[picture(f"Rosette {i + 1}", ROSETTES[i], 40 + 66 * i, -92, 62) for i in range(3)],
        help_line("Certificate Help", "CERTIFICATE_HELP")], visible=True)


def write():
    comment = "What is seen of the pets' show, and who runs it. It stands in the room where the show is."
    hidden_part("hub/pet_show", comment, [score(), ranking(), results(), *pages_help(), manager()])
    no_pet = [{"not IsPetOfGender": {"gender": gender}} for gender in range(2)]
    waits = Node(keyword="condition", name="Waits For A Pet", completion="once", conditions=no_pet,
                 actions=[{"vaShowNode": {"node": "No Pet Yet"}}])
    world("PetCertificate", "The certificate of the player's pet.",
          {"World": [make("camera", "Camera"), certificate(), waits]})
