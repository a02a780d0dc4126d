#!/usr/bin/env python3
"""Decides which sources are compiled at once: together.py FOLDER. They share their headers, and a first build takes
little more than half the time. Writes a source into FOLDER for each batch, and sources.cmake, which names the batch of
each source.

Names that only their own file sees may stand in several files of a target: such files go into different batches. What git
calls changed is compiled by itself, so that edits stay quick, and so is what includes a changed header."""
import os
import re
import subprocess
import sys
import zlib
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
FOLDERS = ['platform', 'core', 'host', 'window', 'tests']
MOST = 12  # more at once gain little, and one core would still be busy when the others are done
MOST_ALONE = 300  # sources that include changed headers; more of them are done sooner together
WITH_EDITED = 2  # so many of its batch at once: they take little longer than the edited source

# Declarations begin at the margin: what they name, or what an alias stands for.
DECLARED = re.compile(r'^(?:template <.*> |\[\[maybe_unused\]\] )?(?!return|namespace|extern "C")'
                      r'(?P<before>[A-Za-z_][\w:<>,*& ]*?)(?<![:\w])(?!struct\b)(?P<name>[A-Za-z_]\w*)'
                      r'(?=\[| =|\(|;| ?\{| : |$| final)(?P<alias> = .*|\((?P<parameters>[^)]*))?', re.M)
FURTHER = re.compile(r'^(?:constexpr|const|static|enum) .*', re.M)  # constexpr int open = 1, closed = 2;
INCLUDED = re.compile(r'^#include "([^"]+)"', re.M)
MESSAGES = re.compile(r'^#include "(\w+)/message_names.h"', re.M)


class Batch:
    def __init__(self):
        self.sources, self.names, self.messages = [], {}, set()

    def takes(self, names, messages):
        """Folders may give different messages one name, so all but one source include nothing that the others don't."""
        return (len(self.sources) < MOST and all(self.names.get(name, what) == what for name, what in names.items())
                and (messages <= self.messages or messages >= self.messages))

    def takes_all_of(self, other):
        return len(self.sources) + len(other.sources) <= MOST and self.takes(other.names, other.messages)

    def add(self, source, names, messages):
        self.sources.append(source)
        self.names |= names
        self.messages |= messages


def names_in(source, text):
    """What stands for each name: sources that give one the same meaning may share a batch."""
    further = re.findall(r'[,{] ([A-Za-z_]\w*)(?= =|,)', '\n'.join(FURTHER.findall(text)))
    names = dict.fromkeys(further + re.findall(r'^\} (\w+)', text, re.M), source)
    for match in DECLARED.finditer(text):
        name, parameters = match['name'], match['parameters']
        if name.isupper():
            continue
        if parameters is None or '=' in parameters:
            names[name] = match['alias'] if match['before'].startswith('using ') else source
        elif names.setdefault(name, 'function') == 'function':
            # No call takes one of these for the other: they have more parameters, or objects of another class.
            classes = re.findall(r'(ZrDb\w+)\*', parameters)
            names[name, parameters.count(',') if parameters else -1, *classes] = source
    return names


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
    return [sorted(batch.sources) for batch in gathered([batch for place in batches for batch in place])]


def gathered(batches):
    """What is left over of the places goes together, too."""
    kept = []
    for small in sorted(batches, key=lambda batch: -len(batch.sources)):
        home = next((batch for batch in reversed(kept) if batch.takes_all_of(small)), None)
        if home:
            home.sources += small.sources
            home.names |= small.names
            home.messages |= small.messages
        else:
            kept.append(small)
    return kept


def target_of(source):
    """The folder whose sources are compiled with the same settings, as the CMakeLists.txt make them."""
    parts = source.relative_to(ROOT).parts
    depth = {'platform': 2, 'tests': 2, 'core': 2 if parts[1] == 'modules' else 3}.get(parts[0], 1)
    return parts[:min(depth, len(parts) - 1)]


def changed(sources):
    """Also what includes a changed header."""
    status = subprocess.run(['git', '--no-optional-locks', 'status', '--porcelain', '--untracked-files=all'], cwd=ROOT,
                            capture_output=True, text=True)
    edited = {ROOT / line[3:].split(' -> ')[-1] for line in status.stdout.splitlines()}
    headers = [path for path in edited if path.suffix in ('.h', '.inc')]
    reached = reached_by(headers, sources) if headers else set()
    return edited | (reached if len(reached) <= MOST_ALONE else set())


def reached_by(headers, sources):
    """Includes name a folder and a file: two files of one such name count as one."""
    includers = {}
    for path in [*sources, *(path for top in FOLDERS for ending in ('*.h', '*.inc') for path in (ROOT / top).rglob(ending))]:
        for name in INCLUDED.findall(path.read_text('utf-8')):
            includers.setdefault(tuple(name.split('/')[-2:]) if '/' in name else (path.parent.name, name), []).append(path)
    reached, waiting = set(), list(headers)
    while waiting:
        for path in includers.get(waiting.pop().parts[-2:], []):
            if path not in reached:
                reached.add(path)
                waiting.append(path)
    return reached & set(sources)


def parts_of(batch, edited):
    """What is edited is compiled by itself, and the others of its batch in parts, so that all cores take some."""
    if not edited.intersection(batch):
        return [batch]
    others = [source for source in batch if source not in edited]
    return [others[first:first + WITH_EDITED] for first in range(0, len(others), WITH_EDITED)]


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
    sources = sorted(path for top in FOLDERS for path in (ROOT / top).rglob('*.cpp') if path.name != 'main.cpp')
    edited = changed(sources)
    targets = {}
    for source in sources:
        targets.setdefault(target_of(source), []).append(source)
    rows = []
    for batch in (batch for sources in targets.values() for batch in batches_of(sources)):
        for part in parts_of(batch, edited):
            if len(part) > 1:
                together = target / part[0].relative_to(ROOT)
                write(together, HINT + ''.join(f'#include "{os.path.relpath(source, together.parent)}"\n' for source in part))
                rows += [f'set(together/{source.relative_to(ROOT)} "{together}")\n' for source in part]
    write(target / 'sources.cmake', ''.join(rows))


main()
