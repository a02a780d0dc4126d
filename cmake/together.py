#!/usr/bin/env python3
"""Decides which sources are compiled at once: together.py FOLDER. They share their headers, and a first build takes two
thirds of the time. Writes a source into FOLDER for each batch, and sources.cmake, which names the batch of each source.

Names that only their own file sees may stand in several files of a folder: such files go into different batches. What git
calls changed is compiled by itself, as are those that it was compiled with, so that edits stay quick."""
import os
import re
import subprocess
import sys
import zlib
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
FOLDERS = ['platform', 'core', 'host', 'window', 'tests']
MOST = 8  # more at once gain little, and one core would still be busy when the others are done

# Declarations begin at the margin: what they name, or what an alias stands for.
DECLARED = re.compile(r'^(?:template <.*> |\[\[maybe_unused\]\] )?(?!return|namespace|extern "C")'
                      r'(?P<before>[A-Za-z_][\w:<>,*& ]*?)(?<![:\w])(?P<name>\w+)'
                      r'(?=\[| =|\(|;| ?\{| : |$| final)(?P<alias> = .*)?', re.M)
FURTHER = re.compile(r'^(?:constexpr|const|static|enum) .*', re.M)  # constexpr int open = 1, closed = 2;
MESSAGES = re.compile(r'^#include "(\w+)/message_names.h"', re.M)


class Batch:
    def __init__(self):
        self.sources, self.names, self.messages = [], {}, set()

    def takes(self, names, messages):
        """Folders may give different messages one name, so all but one source include nothing that the others don't."""
        return (len(self.sources) < MOST and all(self.names.get(name, what) == what for name, what in names.items())
                and (messages <= self.messages or messages >= self.messages))

    def add(self, source, names, messages):
        self.sources.append(source)
        self.names |= names
        self.messages |= messages


def names_in(source, text):
    names = {match['name']: match['alias'] if match['before'].startswith('using ') else source
             for match in DECLARED.finditer(text) if not match['name'].isupper()}
    further = re.findall(r'[,{] (\w+)(?= =|,)', '\n'.join(FURTHER.findall(text)))
    return names | dict.fromkeys(further, source)


def batches_of(sources):
    """Each source has its place by its name, so that a new one changes few batches."""
    places = 1
    while len(sources) > 18 * places:
        places *= 2
    batches = [[] for _ in range(places)]
    for source in sources:
        text = source.read_text('utf-8')
        names, messages = names_in(source, text), set(MESSAGES.findall(text))
        there = batches[zlib.crc32(source.name.encode()) % places]
        batch = next((batch for batch in there if batch.takes(names, messages)), None)
        if not batch:
            there.append(batch := Batch())
        batch.add(source, names, messages)
    return [batch.sources for place in batches for batch in place]


def changed():
    status = subprocess.run(['git', '--no-optional-locks', 'status', '--porcelain', '--untracked-files=all'], cwd=ROOT,
                            capture_output=True, text=True)
    return {ROOT / line[3:].split(' -> ')[-1] for line in status.stdout.splitlines()}


HINT = """// Compiled at once, as cmake/together.py decides. Does one source see a name that only another one should see?
// Then give it another name, or both the same from a header.
"""


def write(path, text):
    """Only what is new, or it would be compiled again."""
    if not path.exists() or path.read_text('utf-8') != text:
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_text(text, 'utf-8')


def main():
    target = Path(sys.argv[1])
    edited = changed()
    folders = {}
    for source in sorted(path for top in FOLDERS for path in (ROOT / top).rglob('*.cpp') if path.name != 'main.cpp'):
        folders.setdefault(source.parent, []).append(source)
    rows = []
    for batch in (batch for sources in folders.values() for batch in batches_of(sources)):
        if len(batch) > 1 and not edited.intersection(batch):
            together = target / batch[0].relative_to(ROOT)
            write(together, HINT + ''.join(f'#include "{os.path.relpath(source, together.parent)}"\n' for source in batch))
            rows += [f'set(together/{source.relative_to(ROOT)} "{together}")\n' for source in batch]
    write(target / 'sources.cmake', ''.join(rows))


main()
