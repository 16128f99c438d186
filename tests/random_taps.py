#!/usr/bin/env python3
"""random_taps.py GAME [--runs N] [--seed N] [--lines N]: taps at random through the real game.

New and grown players, time that jumps, restarts. What a run does follows from its seed alone. Of one that fails the
script stays, with the line that plays it again."""
import argparse
import pathlib
import random
import shutil
import subprocess
import sys
import tempfile

RIGHT, TOP = 540, 960  # the edges of the screen, from its middle
PLAYERS = [[], ["--player", "starter"], ["--player", "late"]]
FAULTS = ("runtime error:", "AddressSanitizer", "map::at", "vector::_M_range_check", "Assertion")


def write_script(chance, lines):
    def tap(top=TOP):
        return f"tap {chance.randrange(-RIGHT, RIGHT)},{chance.randrange(-TOP, top)}"

    others = [(3, lambda: "back"), (2, lambda: f"wait {chance.choice([1, 5, 25])}"), (1, lambda: "skip 26h"),
              (0.5, lambda: f"restart {chance.choice(['1s', '9h', '8d'])}"), (1, lambda: "pause 30s")]
    weights, words = zip((80, tap), *others)
    # Menus stand at the lower edge: without a tap there now and then, little would ever be opened.
    words = list(words) + [lambda: tap(220 - TOP)]
    return ["wait 2"] + [chance.choices(words, list(weights) + [12])[0]() for _ in range(lines)]


def play(game, seed, lines):
    chance = random.Random(seed)
    folder = pathlib.Path(tempfile.mkdtemp(prefix=f"lanternroad-taps-{seed}-"))
    script = folder / "script.txt"
    options = chance.choice(PLAYERS)
    script.write_text("\n".join(write_script(chance, lines)) + "\n")
    command = [game, "--headless", "--script", script, "--profile", folder / "profile", "--world", folder / "world",
               "--shots", folder, "--size", "540x960", "--seed", str(seed), "--date", "2027-01-15T12:00", *options]
    command = [str(word) for word in command]
    said = subprocess.run(command, capture_output=True, text=True, errors="replace")
    words = said.stdout + said.stderr
    has_quit = "The game closed before this line." in words  # there is a button for it
    if (said.returncode == 0 or has_quit) and not any(fault in words for fault in FAULTS):
        shutil.rmtree(folder)
        return True
    for name in ("profile", "world"):
        shutil.rmtree(folder / name, ignore_errors=True)
    print(f"Seed {seed} failed ({said.returncode}):\n{words[-3000:]}\nRepeat with: {' '.join(command)}")
    return False


parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("game")
parser.add_argument("--runs", type=int, default=3)
parser.add_argument("--seed", type=int, default=1)
parser.add_argument("--lines", type=int, default=150)
settings = parser.parse_args()
failed = [seed for seed in range(settings.seed, settings.seed + settings.runs)
          if not play(settings.game, seed, settings.lines)]
sys.exit(1 if failed else 0)
