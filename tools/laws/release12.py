"""Whether an exchange file of release 12 holds only what that release knows: other programs refuse it, or leave objects out."""
import re
from collections import defaultdict

FACE = '10 20 30 11 21 31 12 22 32 13 23 33'
TEXT = '10 20 30 40 1 7 11 21 31 41 50 51 71 72'
KNOWN = {kind: {int(code) for code in codes.split()} for kind, codes in {
    'LINE': '10 20 30 11 21 31', 'POINT': '10 20 30 50', 'CIRCLE': '10 20 30 40', 'ARC': '10 20 30 40 50 51',
    'TRACE': FACE, 'SOLID': FACE, '3DFACE': FACE + ' 70', 'TEXT': TEXT + ' 73', 'SHAPE': '10 20 30 40 2 50 41 51',
    'ATTDEF': TEXT + ' 2 3 70 73 74', 'ATTRIB': TEXT + ' 2 70 73 74', 'BLOCK': '1 2 3 4 70 10 20 30', 'ENDBLK': '', 'SEQEND': '',
    'INSERT': '66 2 10 20 30 41 42 43 44 45 50 70 71', 'POLYLINE': '66 10 20 30 70 40 41 71 72 73 74 75',
    'VERTEX': '10 20 30 40 41 42 50 70 71 72 73 74', 'VIEWPORT': '10 20 30 40 41 68 69',
    'DIMENSION': '1 2 3 10 20 30 11 21 31 12 22 32 13 23 33 14 24 34 15 25 35 16 26 36 40 50 51 52 53 70',
}.items()}
ALL_HAVE = {5, 6, 8, 38, 39, 48, 62, 67, 210, 220, 230, *range(1000, 1072)}
NAME = re.compile(r'[A-Z0-9_$\-|*]{0,31}')
USED = {6: 'LTYPE', 7: 'STYLE', 8: 'LAYER'}


def records(path):
    """The section, the kind and the groups of each."""
    lines = path.read_bytes().replace(b'\r\n', b'\n').decode('latin-1').split('\n')
    section = kind = groups = None
    for code, value in zip(map(int, lines[:-1:2]), lines[1::2]):
        if code == 0:
            if groups is not None:
                yield section, kind, groups
            kind, groups = value, defaultdict(list)
        elif kind == 'SECTION' and code == 2:
            section = value
        else:
            groups[code].append(value)


def is_number(code, value):
    try:
        return abs(float(value)) < 1e99 if 10 <= code < 60 or 210 <= code < 240 else -32769 < int(value) < 32768
    except ValueError:
        return False


def faults(path):
    found, names = [], defaultdict(set, LTYPE={'BYLAYER', 'BYBLOCK'})
    all_records = list(records(path))
    for section, kind, groups in all_records:
        if section == 'TABLES' or kind == 'BLOCK':
            names[kind].update(name.upper() for name in groups[2])
            found += [f'{kind} {name}' for name in groups[2] if not NAME.fullmatch(name)]
    for section, kind, groups in all_records:
        numbers = [(code, value) for code, values in groups.items() for value in values if 10 <= code < 80 or 210 <= code < 240]
        found += [f'{kind}: {code} {value}' for code, value in numbers if not is_number(code, value)]
        if section not in ('BLOCKS', 'ENTITIES') or kind in ('SECTION', 'ENDSEC'):
            continue
        if kind not in KNOWN:
            found.append(kind)
            continue
        found += [f'{kind}: group {code}' for code in groups.keys() - KNOWN[kind] - ALL_HAVE if groups[code]]
        used = [*USED.items(), *((2, 'BLOCK') for _ in range(kind in ('INSERT', 'DIMENSION')))]
        found += [f'{kind}: no {table} {name}' for code, table in used for name in groups[code] if name.upper() not in names[table]]
    return found
