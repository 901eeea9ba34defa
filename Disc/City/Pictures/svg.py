"""Shapes of which the city's pictures are drawn, as texts of SVG, and who appears on several of them."""

ROUND = 'stroke-linecap="round"'


def rect(x, y, width, height, fill, more=""):
    return f'<rect x="{x}" y="{y}" width="{width}" height="{height}" fill="{fill}" {more}/>'


def circle(x, y, radius, fill, more=""):
    return f'<circle cx="{x}" cy="{y}" r="{radius}" fill="{fill}" {more}/>'


def ellipse(x, y, across, down, fill, more=""):
    return f'<ellipse cx="{x}" cy="{y}" rx="{across}" ry="{down}" fill="{fill}" {more}/>'


def path(fill, way, more=""):
    return f'<path d="{way}" fill="{fill}" {more}/>'


def line(colour, width, way, more=""):
    return path("none", way, f'stroke="{colour}" stroke-width="{width}" {more}')


def text(x, y, word, size, ink, spacing):
    font = f'font-family="Quicksand" font-weight="bold" font-size="{size}" letter-spacing="{spacing}"'
    return f'<text x="{x}" y="{y}" text-anchor="middle" {font} fill="{ink}">{word}</text>'


def group(x, y, *shapes):
    return f'<g transform="translate({x} {y})">{"".join(shapes)}</g>'


def fade(name, top, bottom):
    """A colour for fills, url(#name), that changes from top to bottom."""
    stops = f'<stop stop-color="{top}"/><stop offset="1" stop-color="{bottom}"/>'
    return f'<linearGradient id="{name}" x2="0" y2="1">{stops}</linearGradient>'


def sheet(shows, columns, width, height, frame):
    """Rows of pictures, each before a ground that fades, and within its frame."""
    fields = [f'<clipPath id="field">{rect(0, 0, width, height, "#fff")}</clipPath>']
    for i, (show, top, bottom) in enumerate(shows):
        ground = fade(f"ground{i}", top, bottom) + rect(0, 0, width, height, f"url(#ground{i})")
        content = f'<g clip-path="url(#field)">{"".join(show())}</g>'
        fields.append(group(width * (i % columns), height * (i // columns), ground, content, frame))
    return "".join(fields)


def head(x, y, size, skin, hair, long=1.0):
    """Somebody from the front, without a face but with shoulders below."""
    a, b = size, size * long
    back = (
        f"M{x - 1.35 * a} {y + 0.9 * b} q-0.35 {-3.1 * b} {1.35 * a} {-2.3 * b - 0.1 * a}"
        f" q{1.7 * a} {-0.8 * a} {1.35 * a} {2.4 * b}z"
    )
    fringe = (
        f"M{x - 0.9 * a} {y - 0.1 * a} q{0.1 * a} {-1.15 * a} {0.9 * a} {-1.15 * a} t{0.9 * a} {1.15 * a}"
        f" q{-0.5 * a} {-0.75 * a} {-1.1 * a} {-0.6 * a} t{-0.7 * a} {0.6 * a}z"
    )
    neck = rect(x - 0.3 * a, y + 0.5 * a, 0.6 * a, 1.6 * a, skin)
    return path(hair, back) + neck + ellipse(x, y, 0.82 * a, a, skin) + path(hair, fringe)


def face(x, y, size, lips="#d6336c"):
    """Closed eyes and a smile."""
    lid = f"{y + 0.05 * size} q{0.2 * size} {0.2 * size} {0.4 * size} 0"
    eyes = "".join(line("#3a2350", 1.2, f"M{x + part * size} {lid}") for part in (-0.62, 0.22))
    mouth = f"M{x - 0.28 * size} {y + 0.5 * size} q{0.28 * size} {0.26 * size} {0.56 * size} 0z"
    return eyes + path(lips, mouth)


def paw(x, y, size, colour):
    toes = ((-0.85, -0.2), (-0.32, -0.8), (0.32, -0.8), (0.85, -0.2))
    pad = ellipse(x, y + 0.35 * size, 0.62 * size, 0.5 * size, colour)
    return pad + "".join(circle(x + a * size, y + b * size, 0.3 * size, colour) for a, b in toes)
