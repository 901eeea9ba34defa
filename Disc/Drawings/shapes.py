"""Shapes of which the interface's pictures are made, as SVG. A drawing is a list of them, most in a square of 64.

They share an outline, unless its width is 0. Names of further attributes have _ in place of -.
"""
NIGHT, DUSK, PLUM, ROSE, CORAL, APRICOT = "#2b1b4d", "#4a2f7d", "#8d4a86", "#c8578f", "#ff6f91", "#ffb37a"
GOLD, CREAM, PAPER, WHITE, TEAL, LILAC = "#ffd98a", "#ffe3a8", "#fff6e4", "#ffffff", "#2aa79b", "#b9a6e8"
SKIN, HONEY, YELLOW, GREEN = "#ffd0b0", "#ffc766", "#ffc02e", "#3fc4a8"

STAR = "M32 8l7.4 15.8 17 2.2-12.6 11.8 3.3 17L32 46.4 16.9 54.8l3.3-17L7.6 26l17-2.2z"
SPARK = "M32 8q3 21 24 24q-21 3-24 24q-3-21-24-24q21-3 24-24z"
HEART = "M32 54C6 38 8 14 21 13q8 0 11 8q3-8 11-8C56 14 58 38 32 54z"
BUTTERFLY = "M32 26Q20 4 6 10q-4 16 12 24-8 4-4 16 12 6 18-10 6 16 18 10 4-12-4-16 16-8 12-24Q44 4 32 26z"
MOON = "M40 6a27 27 0 1 0 18 36A22 22 0 0 1 40 6z"
PETALS = (32, 17), (46.25, 27.35), (40.85, 44.15), (23.15, 44.15), (17.75, 27.35)  # their middles


def element(kind, attributes, content=None):
    written = " ".join(f'{name.replace("_", "-")}="{value}"' for name, value in attributes.items())
    return f"<{kind} {written}/>" if content is None else f"<{kind} {written}>{content}</{kind}>"


def shape(kind, place, fill, width, stroke, more):
    line = {"stroke": stroke, "stroke_width": width, "stroke_linejoin": "round", "stroke_linecap": "round"}
    return element(kind, place | {"fill": fill} | (line if width else {}) | more)


def path(d, fill="none", width=3.4, stroke=NIGHT, **more):
    return shape("path", {"d": d}, fill, width, stroke, more)


def line(d, colour, width, outline):
    """The outline is as wide as it is together with the line."""
    return path(d, "none", outline) + path(d, "none", width, colour)


def ball(x, y, r, fill="none", width=3.4, stroke=NIGHT, ry=None, **more):
    return shape("ellipse", {"cx": x, "cy": y, "rx": r, "ry": ry or r}, fill, width, stroke, more)


def box(x, y, w, h, r=4, fill="none", width=3.4, stroke=NIGHT, **more):
    return shape("rect", {"x": x, "y": y, "width": w, "height": h, "rx": r}, fill, width, stroke, more)


def word(x, y, size, text, fill=WHITE, **more):
    return element("text", {"x": x, "y": y, "font_family": "Quicksand", "font_weight": "bold", "font_size": size,
                            "fill": fill, "text_anchor": "middle"} | more, text)


def small(d, fill, x, y, scale):
    return element("path", {"transform": f"translate({x} {y}) scale({scale})", "d": d, "fill": fill})


# ---- Drawings within others


def group(shapes, **attributes):
    return element("g", attributes, "".join(shapes))


def at(shapes, x, y, size, height=None):
    """From a square of 64 into one of that size."""
    return group(shapes, transform=f"translate({x} {y}) scale({size / 64:.4g} {(height or size) / 64:.4g})")


def turned(shapes, angle, x=32, y=32):
    return group(shapes, transform=f"rotate({angle} {x} {y})")


def cut(shapes, x, y, size, part):
    """Only a part of a larger drawing: its left edge, top, width and height."""
    return element("svg", {"x": x, "y": y, "width": size, "height": size, "viewBox": part}, "".join(shapes))


# ---- What several pictures have

HAND = path("M8 6q6-5 10 2l9 19q5-5 9 0 5-4 9 1 6-3 9 3 7 15 1 24-8 8-20 4-10-4-17-15-6-7-2-10 4-2 9 3L7 14q-2-5 1-8z",
            WHITE, 4)  # it points

TILE = box(2, 2, 60, 60, 13, WHITE, 2.5, "#d9b7dd")
GOLDEN_TILE = box(2, 2, 60, 60, 13, GOLD, 2.5, "#f08a5d")


def on_tile(shapes, size=46, tile=TILE):
    return [tile, at(shapes, 32 - size / 2, 32 - size / 2, size)]


def frame(colour, width=54, r=15):
    return [box(5, 5, width, 54, r, "none", 9), box(5, 5, width, 54, r, "none", 5.5, colour)]


# ---- Gradients: "url(#night)" is a colour, too


def gradient(name, *stops, kind="linearGradient", **way):
    """Each stop has its place, its colour and, when it is see-through, how opaque it is."""
    written = "".join(element("stop", dict(zip(("offset", "stop_color", "stop_opacity"), stop))) for stop in stops)
    return element("defs", {}, element(kind, {"id": name} | way, written))


DOWN = {"x1": 0, "y1": 0, "x2": 0, "y2": 1}
GRADIENTS = "".join((
    gradient("night", (0, DUSK), (1, NIGHT), **DOWN),
    gradient("edge", (0, APRICOT), (1, ROSE), **DOWN),
    gradient("paper", (0, "#fffaf0"), (1, "#ffe9c9"), **DOWN),
    gradient("pink", (0, "#ee6c93"), (1, "#c43c74"), **DOWN),
    gradient("gold", (0, "#fff0bf"), (1, HONEY), **DOWN),
    gradient("dusk", (0, "#3b2a6e"), (0.55, ROSE), (1, APRICOT), **DOWN),
))
