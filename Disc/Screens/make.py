#!/usr/bin/env python3
"""Writes the worlds of the menus, and the gallery that shows them all: ./play w=look.

A family of screens is a file here: write() makes its worlds and parts, PAGES are its pages in the gallery. When two
families come together from two sides and Worlds/look.yaml collides, it is enough to run this again.
"""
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
from gallery import write_gallery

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

pages = {}
for family in FAMILIES:
    family.write()
    pages |= family.PAGES
write_gallery(pages)
