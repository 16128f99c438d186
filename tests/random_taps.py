#!/usr/bin/env python3
"""random_taps.py GAME [--runs N] [--seed N] [--lines N]: a monkey test, which plays the game with random input.

It taps, presses back, waits, skips time and restarts, as a new or an advanced player. The seed determines a run. The
script of a failed run is kept, and the command that repeats it is printed."""
import argparse
import pathlib
import random
import shutil
import subprocess
import sys
import tempfile

RIGHT, TOP = 540, 960  # edges of the screen; its middle is 0, 0
PLAYER_OPTIONS = [[], ["--player", "starter"], ["--player", "late"]]
ERRORS = ("runtime error:", "AddressSanitizer", "map::at", "vector::_M_range_check", "Assertion")


def write_script(rng, lines):
    def tap(top=TOP):
        return f"tap {rng.randrange(-RIGHT, RIGHT)},{rng.randrange(-TOP, top)}"

    # Weights and commands. The second kind of taps is for the menu at the lower edge, which opens most screens.
    weights, commands = zip(
        (80, tap), (3, lambda: "back"), (2, lambda: f"wait {rng.choice([1, 5, 25])}"), (1, lambda: "skip 26h"),
        (0.5, lambda: f"restart {rng.choice(['1s', '9h', '8d'])}"), (1, lambda: "pause 30s"), (12, lambda: tap(220 - TOP)))
    return ["wait 2"] + [rng.choices(commands, weights)[0]() for _ in range(lines)]


def play(game, seed, lines):
    rng = random.Random(seed)
    folder = pathlib.Path(tempfile.mkdtemp(prefix=f"lanternroad-taps-{seed}-"))
    script = folder / "script.txt"
    options = rng.choice(PLAYER_OPTIONS)
    script.write_text("\n".join(write_script(rng, lines)) + "\n")
    command = [game, "--headless", "--script", script, "--profile", folder / "profile", "--world", folder / "world",
               "--shots", folder, "--size", "540x960", "--seed", str(seed), "--date", "2027-01-15T12:00", *options]
    command = [str(word) for word in command]
    result = subprocess.run(command, capture_output=True, text=True, errors="replace")
    output = result.stdout + result.stderr
    has_quit = "The game closed before this line." in output  # a tap can hit the button that quits
    if (result.returncode == 0 or has_quit) and not any(error in output for error in ERRORS):
        shutil.rmtree(folder)
        return True
    for name in ("profile", "world"):
        shutil.rmtree(folder / name, ignore_errors=True)
    print(f"Seed {seed} failed ({result.returncode}):\n{output[-3000:]}\nRepeat with: {' '.join(command)}")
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
