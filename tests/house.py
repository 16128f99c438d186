#!/usr/bin/env python3
"""house.py floors | format [--mend] | lint [FILE...]: whether the sources keep to what the README, .clang-format and
.clang-tidy say of them. Lint reads the named files, or those that differ from the branch main; build/ must be built."""
import collections
import pathlib
import re
import subprocess
import sys

ROOT = pathlib.Path(__file__).resolve().parent.parent

# What each floor may include besides itself. A feature's rules are of the floor of `player`; its screens stand above `ui`.
BELOW = {"engine": "", "net": "engine", "core": "engine", "tables": "core", "player": "tables", "battle": "player",
         "cloud": "player net", "ui": "battle cloud", "screens": "ui", "app": "screens"}


def reach(floor):
    return {floor}.union(*(reach(below) for below in BELOW[floor].split()))


def find_floor(path):
    parts = path.split("/")
    return parts[0] if parts[0] != "features" else "screens" if "screens" in parts else "player"


def check_floors():
    faults = []
    for file in sorted((ROOT / "src").rglob("*")):
        if file.suffix not in (".h", ".cpp"):
            continue
        floor = find_floor(str(file.relative_to(ROOT / "src")))
        for number, line in enumerate(file.read_text("utf-8").splitlines(), 1):
            included = re.match(r'#include "([a-z]+/[^"]+)"', line)
            if included and find_floor(included[1]) not in reach(floor):
                faults.append(f"{file.relative_to(ROOT)}:{number}: {floor} must know nothing of {included[1]}")
    return faults


def check_format(mend):
    files = [str(file) for folder in ("src", "tests", "tools", "bench") for file in sorted((ROOT / folder).rglob("*"))
             if file.suffix in (".h", ".cpp")]
    said = subprocess.run(["clang-format-19", "-i" if mend else "--dry-run", *files], capture_output=True, text=True)
    lines = collections.Counter(re.findall(r"^(\S+?):\d+:\d+: warning", said.stderr, re.M))
    return [f"{pathlib.Path(file).relative_to(ROOT)}: not as .clang-format has it; tests/house.py format --mend helps"
            for file in lines]


def check_lint(files):
    if not files:
        changed = ["git", "diff", "--name-only", "--diff-filter=d", "--merge-base", "main"]
        files = subprocess.run(changed, cwd=ROOT, capture_output=True, text=True, check=True).stdout.split()
    sources = [re.escape(str(ROOT / file)) + "$" for file in files if file.endswith(".cpp")]
    if not sources:
        return []
    said = subprocess.run(["run-clang-tidy-19", "-quiet", "-p", ROOT / "build", *sources], capture_output=True, text=True)
    faults = re.findall(r"^/\S+: (?:error|warning): .*", said.stdout, re.M)
    return sorted(set(faults)) or ([said.stdout + said.stderr] if said.returncode else [])


if sys.argv[1] == "lint":
    faults = check_lint(sys.argv[2:])
else:
    faults = check_floors() if sys.argv[1] == "floors" else check_format("--mend" in sys.argv)
print("\n".join(faults))
sys.exit(1 if faults else 0)
