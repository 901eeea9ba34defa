"""The treat maker: a recipe of three ingredients is guessed. The game lays them out."""
from games import *

PLACES = (-24, -56), (12, -136), (-100, -56), (-64, -136), (-176, -56), (-140, -136), (-216, -136)  # of the ingredients
TRIES = 7  # of which six are seen


def recipe():
    """What is guessed now."""
    shown = [heading("Recipe Heading", "GAME_RECIPE", 146, 240, -102)]
    for i in range(3):
        x = -172 + 70 * i
        shown += [patch(f"Guess BG {i + 1}", "tile", x, 90, 62, 62, 13),
                  picture(f"Guess {i + 1}", "food_" + FOOD[i], x, 90, 48)]
    return shown


def tries():
    """What was guessed before, and as many paws as ingredients were right."""
    shown = []
    for row in range(TRIES):
        y, more = 122 - 40 * row, {"visible": False} if row == TRIES - 1 else {}
        shown += [picture(f"Try {row + 1} {i + 1}", "food_" + FOOD[(row + 2 * i) % 7], 86 + 35 * i, y, 37, **more)
                  for i in range(3)]
        shown.append(picture(f"Try {row + 1} Score", f"paws_{row % 4}", 225, y, 96, 32, **more))
    scroll = text("Scroll Text", 0, 0, 150, 30, "GAME_TRIES", scale=0.85)
    return [*shown, picture("Earlier Tries", "arrow_up", 82, -116, 22),
            picture("Later Tries", "arrow_down", 258, -116, 22), holder("Scroll Mark", [scroll], 170, -116)]


def counts():
    return [patch("Turns Panel", "capsule", -143, 188, 250, 38, 19), text("Turns", -143, 188, 230, 34),
            patch("Record Panel", "capsule", 143, 188, 250, 38, 19), text("Record", 143, 188, 230, 34)]


def go_button():
    """It stands out once the recipe is complete."""
    later = text("Go Later", 0, 0, 120, 36, "GAME_GO", colour=[80, 72, 100])
    now = text("Go Text", 0, 0, 120, 36, "GAME_GO", colour=NIGHT)
    return patch("Go", "capsule", -102, 0, 130, 40, 20, [
        later, patch("Go String", "choice", 0, 0, 130, 40, 18, [now], visible=False)])


def ingredients():
    shown = []
    for i, (x, y) in enumerate(PLACES):
        food = picture(f"Selection {i + 1}", "food_" + FOOD[i], 0, 0, 50, priority=81)
        shown += [patch(f"Selection BG {i + 1}", "tile", x, y, 66, 66, 14, [food]),
                  picture(f"Selection Mark {i + 1}", EMPTY, x, y, 70, priority=82)]
    return shown


def settings():
    """Of each picture there could be one for each of the game's styles."""
    food = [["food_" + name] for name in FOOD]
    return {
        "ingredients": food, "ingredientFrames": numbered("Selection BG", 7), "guess": numbered("Guess", 3),
        "goButton": "Go", "scores": [[f"paws_{i}"] for i in range(4)],
        **MESSAGE_NODES, "menuItems": MENU, **QUESTION_NODES,
        "playField": "Play Field", "result": "Result", "moreAbove": "Earlier Tries", "moreBelow": "Later Tries",
        "emptyCells": ["food_none"], "smallIngredients": food,
        "cells": [numbered(f"Try {row + 1}", 3) for row in range(TRIES)],
        "rowScores": [f"Try {row + 1} Score" for row in range(TRIES)],
        "markers": numbered("Selection Mark", 7), "chosenMarkers": ["food_chosen"], "otherMarkers": [EMPTY],
        "turns": "Turns", "record": "Record", "scrollMark": "Scroll Mark",
        "goPointers": ["ring_go"], "ingredientPointers": ["ring_gold"], "voiceLists": VOICES,
        "goEffect": "Oven", "winEffects": CONFETTI}


def write():
    pointer = picture("Pointer", "ring_gold", *PLACES[2], 82, priority=86,
                      entityClass={"PetTreatMakerMGPointer": settings()})
    board = [
        patch("Background 1", "panel", -102, 6, 314, 282, 20), patch("Background 2", "panel", 170, 6, 216, 282, 20),
        *recipe(), *tries(), *counts(),
        help_line("Play Field", "PETTREATMAKERMG_CONTEXT_ADD"),
        holder("Choices", [go_button(), *ingredients(), pointer], 0, 38)]  # above what she says
    baked = picture("Baked Treats", "i_treats_some", 84, 122, 110)  # on the message's edge, beside the heading
    result = in_front(text("Result", 0, -8, 400, 34, colour=GOLD, children=[baked]), 91)
    game_world("treatmaker", "A recipe is guessed in the café's kitchen.", "kitchen", "Kitchen Set", board,
               [sparkle("Oven", -102, 38), *rule("GAME_PAWS")], [*message(), result])
