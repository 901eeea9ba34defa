#!/usr/bin/env python3
"""Writes the worlds of the menus: a family of screens is a file here, whose write() makes them."""
import front_end
import common
import city
import posing
import pause
import shops
import phone
import pets
import fashion
import games
import makeup
import content
import credits
import design

FAMILIES = (
    front_end,
    common,
    city,
    posing,
    pause,
    shops,
    phone,
    pets,
    fashion,
    games,
    makeup,
    content,
    credits,
    design,
)

for family in FAMILIES:
    family.write()
