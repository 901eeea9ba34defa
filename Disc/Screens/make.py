#!/usr/bin/env python3
"""Writes the worlds of the menus, and the parts of others that are screens: python3 Disc/Screens/make.py"""
import card_game
import city
import city_map
import codes
import common
import content
import credits
import design
import fashion
import front_end
import magazine
import makeup
import pairs
import pause
import pets
import phone
import posing
import shops
import stage
import treat_maker
import two

for family in (
    front_end, common, city, city_map, posing, pause, shops, phone, pets, fashion, stage, two, pairs, treat_maker,
    card_game, makeup, content, magazine, codes, credits, design,
):
    family.write()
