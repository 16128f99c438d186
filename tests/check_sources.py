#!/usr/bin/env python3
"""check_sources.py layers | format [--mend] | lint | unused | container PROGRAM...

Whether the sources keep to what the README, .clang-format and .clang-tidy say of them, which pictures and layouts nothing
names, and whether the container of the host has what its programs need. Lint needs what ./test has built."""
import collections
import concurrent.futures
import hashlib
import itertools
import os
import pathlib
import platform
import re
import subprocess
import sys
import tempfile

ROOT = pathlib.Path(__file__).resolve().parent.parent

# What each layer may include besides itself. A feature's rules belong to the layer of `player`; its screens are above `ui`.
BELOW = {"engine": "", "net": "engine", "core": "engine", "tables": "core", "player": "tables", "battle": "player",
         "cloud": "player net", "ui": "battle cloud", "screens": "ui", "app": "screens"}


def reach(layer):
    return {layer}.union(*(reach(below) for below in BELOW[layer].split()))


def find_layer(path):
    parts = path.split("/")
    return parts[0] if parts[0] != "features" else "screens" if "screens" in parts else "player"


def check_layers():
    faults = []
    for file in sorted((ROOT / "src").rglob("*")):
        if file.suffix not in (".h", ".cpp"):
            continue
        layer = find_layer(str(file.relative_to(ROOT / "src")))
        for number, line in enumerate(file.read_text("utf-8").splitlines(), 1):
            included = re.match(r'#include "([a-z]+/[^"]+)"', line)
            if included and find_layer(included[1]) not in reach(layer):
                faults.append(f"{file.relative_to(ROOT)}:{number}: {layer} must not include {included[1]}")
    return faults


def check_format(mend):
    files = [str(file) for folder in ("src", "tests", "tools", "bench") for file in sorted((ROOT / folder).rglob("*"))
             if file.suffix in (".h", ".cpp")]
    said = subprocess.run(["clang-format-19", "-i" if mend else "--dry-run", *files], capture_output=True, text=True)
    lines = collections.Counter(re.findall(r"^(\S+?):\d+:\d+: warning", said.stderr, re.M))
    return [f"{pathlib.Path(file).relative_to(ROOT)}: not formatted; run tests/check_sources.py format --mend"
            for file in lines]


def check_lint():
    """Reads what src and tools compile. What has passed once is read again when it or its header has changed. The first
    time is twice as much work as building, so it leaves the processor to the tests that run meanwhile."""
    built = ROOT / "build" / "test"
    passed = pathlib.Path.home() / ".cache" / "lanternroad" / "lint"
    passed.mkdir(parents=True, exist_ok=True)
    rules = (ROOT / ".clang-tidy").read_bytes()

    def read(source):
        header = source.with_suffix(".h")
        text = source.read_bytes() + (header.read_bytes() if header.exists() else b"")
        known = passed / hashlib.sha256(rules + text).hexdigest()
        if not known.exists():
            said = subprocess.run(["nice", "clang-tidy-19", "-quiet", "-p", built, source], capture_output=True, text=True)
            if said.returncode:
                return re.findall(r"^/\S+: (?:error|warning): .*", said.stdout, re.M) or [said.stdout + said.stderr]
        known.touch()
        return []

    sources = [file for folder in ("src", "tools") for file in sorted((ROOT / folder).rglob("*.cpp"))]
    with concurrent.futures.ThreadPoolExecutor(len(os.sched_getaffinity(0))) as readers:
        return sorted(set(itertools.chain(*readers.map(read, sources))))


def check_unused():
    def read(folder, endings):
        return "\n".join(file.read_text("utf-8") for file in (ROOT / folder).rglob("*") if file.suffix in endings)

    code = read("src", (".h", ".cpp"))
    words = set(re.findall(r"\w+", code + read("assets/ui", (".xml",)) + read("assets/tables", (".json",))))
    # Code also puts names together: "RankIcon_{}", or "A_" and a number.
    families = {re.sub(r"\{[^}]*\}|(?<=_)$", r"(\\w+)", text)
                for text in re.findall(r'"(\w{2,}(?:\{[^}"]*\}\w*)+|\w+_)"', code)}
    drawn = {}
    for file, name in (("icons/icons.txt", "{}"), ("icons/skills.txt", "SkillIcon_{}"), ("places/pictures.txt", "{}")):
        for line in (ROOT / "assets/art" / file).read_text("utf-8").splitlines():
            first, *others = re.findall(r"\w+", line.partition("|")[0]) or [""]
            if line[:1].isalnum():
                drawn[name.format(first)] = f"assets/art/{file}"
                words.update(others)
            elif line.startswith(" "):
                words.update([first, *others]) # what a picture shows
    drawn |= {file.stem: f"assets/ui/{file.parent.name}" for file in (ROOT / "assets/ui").glob("*/*.xml")}

    def is_named(name):
        return name in words or any(found and words.issuperset(found.groups())
                                    for found in (re.fullmatch(family, name) for family in families))

    return [f"{place}: {name} is unused" for name, place in drawn.items() if not is_named(name)]


def check_container(programs):
    """Whether the container of the host installs the libraries that its programs need, and no others."""
    base, _, steps = (ROOT / "tools/host/Containerfile").read_text("utf-8").rpartition("FROM ")[2].partition("\n")
    installed = set(re.findall(r"\blib[\w.+-]+", steps))
    with tempfile.TemporaryDirectory() as folder: # of a package that holds nothing but these programs
        pathlib.Path(folder, "debian").mkdir()
        pathlib.Path(folder, "debian", "control").write_text("Source: host\n", "utf-8")
        said = subprocess.run(["dpkg-shlibdeps", "-O", *(f"-e{pathlib.Path(program).resolve()}" for program in programs)],
                              cwd=folder, stdout=subprocess.PIPE, text=True, check=True)
    needed = set(re.findall(r"(?:=|, )(lib[\w.+-]+)", said.stdout)) - {"libc6", "libgcc-s1", "libstdc++6"} # apt's own

    # Another system has other versions of the same libraries, and their names say so: libicu72, libicu74.
    system = platform.freedesktop_os_release()
    if not base.startswith(f"{system['ID']}:{system.get('VERSION_CODENAME')}"):
        installed, needed = ({re.sub(r"[-.\d]*(t64)?$", "", package) for package in packages}
                             for packages in (installed, needed))
    return [f"tools/host/Containerfile: {package} is {'missing' if package in needed else 'not needed'}"
            for package in sorted(installed ^ needed)]


checks = {"layers": check_layers, "format": lambda: check_format("--mend" in sys.argv), "lint": check_lint,
          "unused": check_unused, "container": lambda: check_container(sys.argv[2:])}
faults = checks[sys.argv[1]]()
print("\n".join(faults))
sys.exit(1 if faults else 0)
