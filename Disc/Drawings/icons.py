"""The icons: markers, tiles and the phone take the same ones, so that a shoe is a shoe everywhere."""
from Drawings.shapes import *

ZZZ = "M10 34h18L10 56h18M33 18h13L33 34h13M50 6h8L50 16h8"

ICONS = {
    # Whether somebody sleeps
    "asleep": [line(ZZZ, LILAC, 5.4, 12)],
    "awake": [
        path("M32 8v7M14 14l5 6M50 14l-5 6"), path("M6 38q13-18 26-18t26 18q-13 16-26 16T6 38z", PAPER),
        ball(32, 37, 11, CORAL), ball(32, 37, 5, NIGHT, 0), ball(36, 33, 2.6, WHITE, 0),
    ],
    # What is worn
    "hat": [
        path("M16 38q2-24 16-24t16 24z", CORAL), path("M16 33q16 7 32 0v6H16z", NIGHT, 0),
        ball(32, 42, 26, CORAL, ry=7), path("M16 36q16 7 32 0", "none", 3, CREAM),
    ],
    "hair": [
        path("M12 52Q6 10 32 10t20 42q-9 2-10-8-1-12-8-18-4 8-14 10-2 14-8 16z", "#8a4a2e"),
        path("M20 24q4-7 12-7", "none", 3, APRICOT),
    ],
    "face": [
        ball(32, 33, 21, SKIN, ry=23), ball(24, 31, 2.8, NIGHT, 0, ry=3.6), ball(40, 31, 2.8, NIGHT, 0, ry=3.6),
        path("M24 43q8 7 16 0-8-2-16 0z", CORAL, 2.4, "#b3365b"), ball(18.5, 39, 3.4, CORAL, 0),
        ball(45.5, 39, 3.4, CORAL, 0),
    ],
    "glasses": [
        path("M5 24h54", "none", 4), path("M7 24h21v8q-2 12-11 12T7 32zM36 24h21v8q-1 12-10 12t-11-12z", PLUM),
        path("M12 29l5-1M41 29l5-1", "none", 3, WHITE),
    ],
    "earrings": [
        path("M20 10v8M44 10v8", "none", 3.4), path("M20 18l9 15-9 19-9-19zM44 18l9 15-9 19-9-19z", TEAL),
        path("M16 31l4-6M40 31l4-6", "none", 2.8, WHITE),
    ],
    "necklace": [
        line("M10 12q2 30 22 30t22-30", GOLD, 3.4, 8),
        path("M32 60c-13-8-12-19-6-19q5 0 6 5 1-5 6-5c6 0 7 11-6 19z", CORAL),
    ],
    "jacket": [
        path("M22 10h20l13 8 3 26-9 2v10H15V46l-9-2 3-26z", PLUM), path("M24 10l8 15 8-15z", CREAM),
        path("M32 25v31M15 46l2-18M49 46l-2-18", "none", 3), ball(37, 36, 1.8, GOLD, 0), ball(37, 46, 1.8, GOLD, 0),
    ],
    "top": [path("M22 11q10 8 20 0l15 9-6 14-7-3v23H20V31l-7 3-6-14z", CORAL), small(STAR, GOLD, 21, 25, 0.34)],
    "bracelet": [
        ball(32, 33, 23, GOLD, ry=17), ball(32, 31, 15, PAPER, ry=9), ball(18, 43, 4.5, CORAL, 2.6),
        ball(32, 49, 4.5, TEAL, 2.6), ball(46, 43, 4.5, CORAL, 2.6),
    ],
    "watch": [
        path("M24 5h16l-2 18H26zM26 41h12l2 18H24z", CORAL), ball(32, 32, 16, GOLD), ball(32, 32, 10, PAPER),
        path("M32 25v7l5 3", "none", 3),
    ],
    "trousers": [
        path("M18 9h28l6 46H37l-5-28-5 28H12z", "#5b7fd6"), path("M17 17h30", "none", 3), path("M32 18v9", "none", 3),
    ],
    "shoe": [
        path("M7 18q8 4 12 10 14 16 34 16 6 1 6 9H34L13 36v17H7z", CORAL), path("M19 28q5 2 8-2", "none", 3, CREAM),
    ],
    "skate": [
        path("M14 10h18v14q4 8 22 9v11H14z", TEAL), path("M23 24h10M23 31h13", "none", 3, WHITE),
        path("M12 44h44", "none", 5), ball(21, 53, 6, GOLD), ball(47, 53, 6, GOLD),
    ],
    "dress": [
        path("M23 8v8q-2 6 1 11L10 54q22 6 44 0L40 27q3-5 1-11V8l-9 8z", CORAL), path("M24 27h16", "none", 4.5, GOLD),
    ],
    # Places and people
    "door": [
        path("M14 56V26q0-18 18-18t18 18v30z", APRICOT), path("M22 56V28q0-11 10-11t10 11v28z", PLUM),
        ball(37, 40, 2.6, GOLD, 0), path("M8 56h48", "none", 4),
    ],
    "bag": [
        path("M22 24v-6q0-9 10-9t10 9v6", "none", 4), path("M11 22h42l4 34H7z", CORAL),
        small(HEART, WHITE, 18.5, 26, 0.42),
    ],
    "flag": [
        path("M13 58V8", "none", 5), path("M14 10q10-5 20 0t22 0v26q-12 5-22 0t-20 0z", WHITE),
        path("M14 10q5-2.5 10-2.3v13q-5 0-10 2.3zM34 10q5 2.5 11 2v12.5q-6 .5-11-1.5zM24 20.7q5 0 10 2.3v13q-5-2.5-10-2.3zM45 24.5q6-.5 11-1.5v13q-5 2-11 2.3z", NIGHT, 0),
        path("M14 10q10-5 20 0t22 0v26q-12 5-22 0t-20 0z"),
    ],
    "bubble": [
        path("M18 10h28q12 0 12 12v8q0 12-12 12H34L22 55l1-13h-5Q6 42 6 30v-8q0-12 12-12z", WHITE),
        ball(20, 26, 3.6, CORAL, 0), ball(32, 26, 3.6, CORAL, 0), ball(44, 26, 3.6, CORAL, 0),
    ],
    "pose": [
        ball(32, 14, 7, SKIN), line("M32 22l-18-9M32 22l18-9", SKIN, 3.4, 8.5),
        path("M25 22h14l9 22q-16 6-32 0z", CORAL), path("M26 46v12M38 46v12", "none", 5),
    ],
    "poster": [
        box(13, 8, 38, 48, 3, PAPER), path("M18 42l9-13 7 8 5-6 8 11v8H18z", TEAL, 0), ball(39, 20, 5, APRICOT, 0),
        ball(13, 8, 3.5, CORAL, 2.4), ball(51, 8, 3.5, CORAL, 2.4),
    ],
    "magazine": [
        path("M12 10h34q6 0 6 6v40H18q-6 0-6-6z", CORAL), path("M18 18h28", "none", 6, WHITE),
        ball(32, 36, 8.5, SKIN, 2.8), path("M22 51q10-9 20 0z", GOLD, 2.8),
    ],
    "lipstick": [path("M24 34V18l16-9v25z", CORAL), path("M20 34h24v10H20z", GOLD), path("M17 44h30v13H17z", PLUM)],
    "film": [
        path("M7 22L53 8l3 9L10 31z", WHITE), path("M15 20l6 7M28 16l6 7M41 12l6 7", "none", 5.5),
        box(8, 28, 48, 29, 4, TEAL), small(STAR, GOLD, 21, 31, 0.36),
    ],
    "gem": [
        path("M17 12h30l11 14-26 30L6 26z", "#7fd6e8"),
        path("M6 26h52M17 12l8 14 7 30 7-30 8-14M25 26l7-14 7 14", "none", 2.6),
    ],
    "crown": [
        path("M9 50L6 20l14 11L32 11l12 20 14-11-3 30z", GOLD), path("M10 50h44", "none", 7, NIGHT),
        path("M11 49.5h42", "none", 3, CORAL), ball(32, 35, 4, CORAL, 2.4),
    ],
    "card": [
        path("M16 7h26l10 10v36q0 4-4 4H16q-4 0-4-4V11q0-4 4-4z", LILAC),
        path("M20 14v8M28 14v8M36 14v8", "none", 4.5, GOLD), box(18, 29, 28, 21, 4, PAPER, 2.8),
        small(HEART, CORAL, 24, 32, 0.25),
    ],
    "paw": [
        ball(13, 30, 6.5, APRICOT, ry=8), ball(25, 17, 6.5, APRICOT, ry=8.5), ball(40, 17, 6.5, APRICOT, ry=8.5),
        ball(52, 30, 6.5, APRICOT, ry=8),
        path("M32 28c-8 0-17 13-17 20 0 10 11 6 17 6s17 4 17-6c0-7-9-20-17-20z", APRICOT),
    ],
    "pairs": [
        turned([box(9, 12, 27, 38, 4, TEAL)], -10, 22, 31),
        turned([box(28, 14, 27, 38, 4, PAPER)], 8, 41, 33), small(HEART, CORAL, 28.5, 20, 0.4),
    ],
    # The phone's pages
    "envelope": [box(6, 14, 52, 37, 6, WHITE), path("M8 18l24 18 24-18", "none")],
    "people": [
        ball(44, 22, 8.5, "#d99a6c"), path("M31 53q0-19 13-19t14 19z", TEAL), ball(23, 24, 10, SKIN),
        path("M6 55q0-19 17-19t17 19z", CORAL),
    ],
    "list": [
        box(11, 10, 42, 48, 6, PAPER), box(23, 5, 18, 10, 4, GOLD),
        path("M18 27l4 4 6-8M18 43l4 4 6-8", "none", 4, TEAL), path("M34 29h12M34 45h12", "none", 4),
    ],
    "balloon": [
        path("M32 44q-6 6 0 10t-2 9", "none", 3), path("M28 46l4-5 4 5z", CORAL), ball(32, 23, 16, CORAL, ry=20),
        path("M23 20q1-7 6-10", "none", 3.4, WHITE),
    ],
    "camera": [
        path("M21 18l4-8h14l4 8", GOLD), box(5, 17, 54, 36, 8, CORAL), ball(32, 35, 13, WHITE),
        ball(32, 35, 6.5, DUSK, 0), ball(29, 32, 2.4, WHITE, 0), ball(50, 25, 2.6, CREAM, 0),
    ],
    "gear": [
        path("M27 6h10l2 8 6 3 8-3 5 9-6 6v6l6 6-5 9-8-3-6 3-2 8H27l-2-8-6-3-8 3-5-9 6-6v-6l-6-6 5-9 8 3 6-3z", LILAC),
        ball(32, 32, 8.5, PAPER),
    ],
    "gift": [
        box(10, 28, 44, 28, 4, TEAL), box(6, 19, 52, 12, 4, "#53c7bb"), box(27, 19, 10, 37, 0, CORAL, 2.8),
        path("M32 19Q14 19 17 9q8-5 15 10 7-15 15-10 3 10-15 10z", CORAL),
    ],
    "note": [
        path("M24 47V14l28-6v33", "none", 9), path("M24 47V14l28-6v33M24 22l28-6", "none", 4.2, CORAL),
        ball(17, 48, 9, CORAL, ry=7.5), ball(45, 42, 9, CORAL, ry=7.5),
    ],
    "pin": [path("M32 60Q12 38 12 25 12 6 32 6t20 19q0 13-20 35z", CORAL), ball(32, 25, 8.5, WHITE)],
    "house": [path("M12 30v26h40V30", PAPER), line("M5 32L32 8l27 24", CORAL, 4, 9.5), path("M26 56V40h12v16", TEAL)],
    # Counters and signs
    "money": [ball(32, 32, 26, GOLD), ball(32, 32, 19, HONEY, 2.4, "#c98b2e"), small(SPARK, WHITE, 11, 11, 0.655)],
    "token": [path(HEART, CORAL, 3.6), small(STAR, CREAM, 18, 18, 0.43)],
    "clock": [
        path("M26 5h12M32 6v8M50 15l4 4", "none", 5), ball(32, 36, 23, WHITE, 4),
        path("M32 22v15l9 5", "none", 4.5, CORAL),
    ],
    "paper": [
        path("M14 8h25l12 12v36H14z", WHITE), path("M39 8v12h12", CREAM),
        path("M22 29h20M22 37h20M22 45h12", "none", 3.6, LILAC),
    ],
    "target": [ball(32, 32, 25, CORAL), ball(32, 32, 16, WHITE, 0), ball(32, 32, 8, CORAL, 0)],
    "star": [path(STAR, GOLD, 5)],
    "sun": [
        path("M32 3v10M32 51v10M3 32h10M51 32h10M11.5 11.5l7 7M45.5 45.5l7 7M52.5 11.5l-7 7M18.5 45.5l-7 7", "none", 5, APRICOT),
        ball(32, 32, 15, GOLD),
    ],
    "leaf": [path("M12 54Q4 16 54 9q4 42-32 40", APRICOT), path("M10 57q9-22 30-34", "none", 3.6)],
    "snow": [
        line("M32 5v54M8.6 18.5l46.8 27M8.6 45.5l46.8-27M25 9l7 7 7-7M25 55l7-7 7 7M9 27l9.5-3L16 14M55 37l-9.5 3L48 50M9 37l9.5 3L16 50M55 27l-9.5-3L48 14", "#9fe3f3", 3.6, 8),
    ],
    "padlock": [
        line("M20 30V20q0-12 12-12t12 12v10", LILAC, 4.2, 10), box(12, 28, 40, 28, 6, GOLD),
        path("M32 39v7", "none", 6),
    ],
    "tick": [line("M10 34l14 15 30-34", GREEN, 9, 16)],
    "cross": [line("M15 15l34 34M49 15L15 49", CORAL, 9, 16)],
    "none": [
        ball(32, 32, 23, "none", 11), path("M16 48l32-32", "none", 11), ball(32, 32, 23, "none", 5, LILAC),
        path("M16 48l32-32", "none", 5, LILAC),
    ],
    "signal": [box(8, 40, 11, 16, 3, TEAL, 3), box(26, 26, 11, 30, 3, TEAL, 3), box(44, 10, 11, 46, 3, TEAL, 3)],
    "battery": [box(14, 14, 36, 44, 6, WHITE), box(25, 6, 14, 8, 2, NIGHT, 0), box(20, 30, 24, 22, 3, GREEN, 0)],
    "heart": [path(HEART, CORAL)],
    "away": [path("M6 24h22V10l30 22-30 22V40H6z", CORAL)],
    # What treats for pets are made of
    "fish": [
        path("M5 33q14-19 34-11l17-10q-5 13-1 21-4 8 1 21l-17-10Q19 52 5 33z", "#86bdec"), ball(17, 30, 3, NIGHT, 0),
        path("M28 24q5 9 0 18", "none", 3),
    ],
    "carrot": [
        path("M37 25q-1-13 8-18 2 5 0 9 7-4 13-1-3 10-14 14z", TEAL),
        path("M9 56Q12 31 32 20q11 3 14 13Q34 52 9 56z", "#ff9a52"), path("M26 30l6 4M20 40l7 4", "none", 3),
    ],
    "cheese": [
        path("M5 36L47 11q10 6 12 20v5z", CREAM), path("M5 36h54v18H5z", GOLD), ball(19, 45, 4.4, "#f0ac45", 2.6),
        ball(42, 26, 3.6, "#f0ac45", 2.4), ball(44, 47, 3.4, "#f0ac45", 2.4),
    ],
    "egg": [ball(32, 35, 18, PAPER, ry=23), path("M22 28q3-9 10-11", "none", 3.4, WHITE)],
    "milk": [
        path("M24 7h16v12q8 6 8 16v17q0 5-5 5H21q-5 0-5-5V35q0-10 8-16z", WHITE),
        path("M17 35h30v12H17z", "#86bdec", 2.6), path("M22 8h20", "none", 6),
    ],
    "bone": [path("M20 22a7 7 0 1 0-9 8 7 7 0 1 0 9 8h24a7 7 0 1 0 9-8 7 7 0 1 0-9-8z", "#fbe3b4")],
    "honey": [
        path("M17 22h30q7 6 7 14v10q0 10-10 10H20q-10 0-10-10V36q0-8 7-14z", GOLD), box(13, 10, 38, 12, 5, CORAL),
        path("M21 34q11 8 22 0v11H21z", PAPER, 2.6),
    ],
}

FOOD = "fish", "carrot", "cheese", "egg", "milk", "bone", "honey"
