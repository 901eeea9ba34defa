"""The shades of makeup, in each palette from the lightest to the deepest."""
PALETTES = [
    ("#ffb3c1", "#f2688a", "#c93a64", "#8e2346"),
    ("#ffd9a8", "#ff9f6b", "#e8623c", "#a83a2c"),
    ("#bff0e6", "#58c8c0", "#2f8fb0", "#2f4f9c"),
    ("#e6d4ff", "#b08cf0", "#7a4fc8", "#432a80"),
    ("#e6f2a0", "#9ed05a", "#4f9a4a", "#2a5c3c"),
    ("#ffffff", "#ffd94a", "#8a8fa8", "#2a2038"),
]
