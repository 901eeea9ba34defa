"""The shades of makeup, in each palette from the lightest to the deepest."""
PALETTES = [
    ("#ff5a96", "#e8165c", "#b80c34", "#6e1030"),
    ("#ffc48a", "#ff7a45", "#e03c20", "#96281c"),
    ("#a0f0e0", "#2cc4c4", "#1884c0", "#20409c"),
    ("#dcc0ff", "#a070f8", "#6a30d0", "#3a1c80"),
    ("#dcf07c", "#84cc30", "#2f9038", "#1c5a34"),
    ("#ffffff", "#ffd020", "#7c84a8", "#1c1430"),
]
