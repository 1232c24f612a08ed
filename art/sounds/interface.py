"""Menus: short, soft, out of the way."""

from lab import *


def tap(*notes, long=0.09, gap=0.05):
    def recipe(g):
        x = mix(*[(1, tone(long, hz, SOFT, fall=long * 1.6, attack=0.002), i * gap) for i, hz in enumerate(notes)])
        return mix((1, x), (0.12, painted(g, 0.02, [(1500, 0, 0.015), (6000, -4, 0.008)])))

    return recipe


RECIPES = {
    "ui_move": tap(1320, long=0.06),
    "ui_select": tap(880, 1320, long=0.1),
    "ui_back": tap(880, 587, long=0.1),
    "ui_digit": tap(1760, long=0.06),
    "ui_error": tap(392, 311, long=0.11, gap=0.08),
}

if __name__ == "__main__":
    make(RECIPES)
