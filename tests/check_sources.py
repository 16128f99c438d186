#!/usr/bin/env python3
"""check_sources.py layers | format [--mend] | lint | unused | container PROGRAM...

Static checks of the sources.

    layers     #include only from the same or a lower layer
    format     clang-format; --mend formats the files
    lint       clang-tidy, with the compile commands of ./test
    unused     sprites and layouts that nothing refers to
    container  the host's container image installs the libraries of these programs, and no others"""
import concurrent.futures
import hashlib
import itertools
import os
import pathlib
import platform
import re
import shutil
import subprocess
import sys
import tempfile

ROOT = pathlib.Path(__file__).resolve().parent.parent

# Layer -> the layers directly below it. Of a feature, the screens belong to the layer `screens`, the rest to `player`.
DEPENDENCIES = {"engine": "", "net": "engine", "core": "engine", "tables": "core", "player": "tables", "battle": "player",
                "cloud": "player net", "ui": "battle cloud", "screens": "ui", "app": "screens"}


def find_allowed_layers(layer):
    return {layer}.union(*(find_allowed_layers(below) for below in DEPENDENCIES[layer].split()))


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
            if included and find_layer(included[1]) not in find_allowed_layers(layer):
                faults.append(f"{file.relative_to(ROOT)}:{number}: {layer} must not include {included[1]}")
    return faults


def find_tool(name):
    """The version of Clang's tools that ./test has installed."""
    return next(filter(shutil.which, (f"{name}-{version}" for version in range(19, 23))), f"{name}-19")


def check_format(mend):
    files = [str(file) for folder in ("src", "tests", "tools", "bench") for file in sorted((ROOT / folder).rglob("*"))
             if file.suffix in (".h", ".cpp")]
    command = [find_tool("clang-format"), "-i" if mend else "--dry-run", *files]
    result = subprocess.run(command, capture_output=True, text=True)
    unformatted = dict.fromkeys(re.findall(r"^(\S+?):\d+:\d+: warning", result.stderr, re.M))
    return [f"{pathlib.Path(file).relative_to(ROOT)}: not formatted; run tests/check_sources.py format --mend"
            for file in unformatted]


def check_lint():
    """Results are cached: a source file that passed is checked again when it or its header changes. The first run takes
    twice as long as a build, so it has a low priority beside the tests."""
    build_folder = ROOT / "build" / "test"
    cache = pathlib.Path.home() / ".cache" / "lanternroad" / "lint"
    cache.mkdir(parents=True, exist_ok=True)
    rules = (ROOT / ".clang-tidy").read_bytes()
    clang_tidy = find_tool("clang-tidy")

    def lint(source):
        header = source.with_suffix(".h")
        text = source.read_bytes() + (header.read_bytes() if header.exists() else b"")
        passed = cache / hashlib.sha256(rules + text).hexdigest()
        if not passed.exists():
            command = ["nice", clang_tidy, "-quiet", "-p", build_folder, source]
            result = subprocess.run(command, capture_output=True, text=True)
            if result.returncode:
                return re.findall(r"^/\S+: (?:error|warning): .*", result.stdout, re.M) or [result.stdout + result.stderr]
        passed.touch()
        return []

    sources = [file for folder in ("src", "tools") for file in sorted((ROOT / folder).rglob("*.cpp"))]
    with concurrent.futures.ThreadPoolExecutor(len(os.sched_getaffinity(0))) as pool:
        return sorted(set(itertools.chain(*pool.map(lint, sources))))


def check_unused():
    def read(folder, suffixes):
        return "\n".join(file.read_text("utf-8") for file in (ROOT / folder).rglob("*") if file.suffix in suffixes)

    code = read("src", (".h", ".cpp"))
    words = set(re.findall(r"\w+", code + read("assets/ui", (".xml",)) + read("assets/tables", (".json",))))
    # Names that code composes: "RankIcon_{}", or "A_" and a number.
    patterns = {re.sub(r"\{[^}]*\}|(?<=_)$", r"(\\w+)", text)
                for text in re.findall(r'"(\w{2,}(?:\{[^}"]*\}\w*)+|\w+_)"', code)}
    defined = {} # name -> file
    for file, name in (("icons/icons.txt", "{}"), ("icons/skills.txt", "SkillIcon_{}"), ("places/pictures.txt", "{}")):
        for line in (ROOT / "assets/art" / file).read_text("utf-8").splitlines():
            first, *others = re.findall(r"\w+", line.partition("|")[0]) or [""]
            if line[:1].isalnum():
                defined[name.format(first)] = f"assets/art/{file}"
                words.update(others)
            elif line.startswith(" "):
                words.update([first, *others]) # items of a picture
    defined |= {file.stem: f"assets/ui/{file.parent.name}" for file in (ROOT / "assets/ui").glob("*/*.xml")}

    def is_used(name):
        return name in words or any(match and words.issuperset(match.groups())
                                    for match in (re.fullmatch(pattern, name) for pattern in patterns))

    return [f"{file}: {name} is unused" for name, file in defined.items() if not is_used(name)]


def check_container(programs):
    base, _, steps = (ROOT / "tools/host/Containerfile").read_text("utf-8").rpartition("FROM ")[2].partition("\n")
    installed = set(re.findall(r"\blib[\w.+-]+", steps))
    with tempfile.TemporaryDirectory() as folder: # dpkg-shlibdeps expects a source package
        pathlib.Path(folder, "debian").mkdir()
        pathlib.Path(folder, "debian", "control").write_text("Source: host\n", "utf-8")
        command = ["dpkg-shlibdeps", "-O", *(f"-e{pathlib.Path(program).resolve()}" for program in programs)]
        result = subprocess.run(command, cwd=folder, stdout=subprocess.PIPE, text=True, check=True)
    # apt itself depends on the three libraries that are left out.
    needed = set(re.findall(r"(?:=|, )(lib[\w.+-]+)", result.stdout)) - {"libc6", "libgcc-s1", "libstdc++6"}

    # Package names contain versions, such as libicu72. They are ignored if this system isn't that of the container.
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
