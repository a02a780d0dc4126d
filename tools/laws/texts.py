"""The text files beside this: lines of scripts, and named parts of them."""
from pathlib import Path

HERE = Path(__file__).resolve().parent


def lines_of(name):
    return (HERE / name).read_text('utf-8').split('\n')[:-1]


def parts_of(name):
    """'= name' and its lines, again and again."""
    found = {}
    for line in lines_of(name):
        if line.startswith('= '):
            found[line[2:]] = []
        else:
            found[next(reversed(found))].append(line)
    return found
