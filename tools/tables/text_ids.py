#!/usr/bin/env python3
"""text_ids.py LIST HEADER: writes TextId, a name for each text that the code shows, from assets/texts/screens.tsv."""
import pathlib
import sys

source, header = map(pathlib.Path, sys.argv[1:])
lines = source.read_text("utf-8").splitlines()[1:]
members = ",\n".join("             {1} = {0}".format(*line.split("\t")) for line in lines)
text = f"""// Made from {source.parent.name}/{source.name}. A new line there is a new name here.
#pragma once

#include "core/Enumeration.h"

namespace lantern {{

LANTERN_ENUM(TextId,
{members});

}} // namespace lantern
"""
if not header.exists() or header.read_text("utf-8") != text:  # so that only new names build everything again
    header.parent.mkdir(parents=True, exist_ok=True)
    header.write_text(text, "utf-8")
