"""Files keep all of a drawing: objects, tables, dictionaries, and the variables that belong to it."""
import math
import random
import re
import time

import answers
import steps
from walks import PICTURE

# Files are named from the folder of the drawing now, and what is gone leaves lists and groups. Solids are rounded.
# Looks of views ("*A1") that have got another one meanwhile stay behind.
OTHERWISE = re.compile(r'\(102 \. "\{ZORV_REACTORS"\).*?\(102 \. "\}"\)|(?<=")[^"]*/(?=[^"/]*\.(png|pdf|dwg)")'
                       r'|\(3 \. "\*A?\d+"\) \(350 \. <[^>]*>\)|@/ZORV_(GROUP|VISUALSTYLE)/\*[^@]*|@VIEW(CTR|SIZE) [^@]*'
                       r'|(?<="ZrDbModelerGeometry"\)) \(70 \. 1\)( \([13] \. "(\\.|[^"\\])*"\))*')

# Where the view of an exchange file shows nothing, all is brought into sight: in perspective the eye goes elsewhere.
EYE = re.compile(r'@(TARGET|VIEWDIR) [^@]*')

# A hatch that has looked for its boundary again may begin at another corner.
CORNER = r'\(10 [^()]*\)(?: \(42 \. [^()]*\))?'
OUTLINE = re.compile(rf'(\(93 \. \d+\)) ({CORNER}(?: {CORNER})+)')


# So may a circle of it, which has no corner.
ROUND = re.compile(r'\(50 \. (-?[\d.e-]+)\) \(51 \. (-?[\d.e-]+)\) \(73 \. [01]\)')


def from_anywhere(arc):
    is_whole = abs(abs(float(arc[2]) - float(arc[1])) - 2 * math.pi) < 1e-4
    return '(all round)' if is_whole else arc[0]


def from_least_corner(outline):
    corners = re.findall(CORNER, outline[2])
    least = corners.index(min(corners))
    return ' '.join([outline[1], *corners[least:], *corners[:least]])


def state_of(text, way):
    text = OTHERWISE.sub('', re.sub(r'\s+', ' ', PICTURE.sub('', text)))
    text = EYE.sub('', text) if way == 'exchanged' else text
    text = ROUND.sub(from_anywhere, text)
    return steps.state_of(OUTLINE.sub(from_least_corner, re.sub(r' +(?=[ )])', '', text)))


WAYS = {
    'saved': ['SAVEAS 2018', 'kept.dwg', ':close', ':open kept.dwg'],
    'exchanged': ['DXFOUT', 'kept.dxf', '16', ':close', ':open kept.dxf'],
    'recovered': ['SAVEAS 2018', 'kept.dwg', ':close', ':new', 'RECOVER kept.dwg'],
}


def lost(program, begun, way, lines):
    """The first thing that is otherwise afterwards."""
    text, code, _ = answers.played(program, [*begun, *lines, '(state "before")', *WAYS[way], *steps.defined(begun), '(state "after")'])
    states = steps.states_in(text)
    if len(states) != 2:
        return f'ends with {code}'
    before, after = (state_of(states[name], way) for name in ('before', 'after'))
    return steps.unlike(before, after) if before != after else ''


def kept(program, words, until, begun, pieces):
    """Things of all kinds at once, as long as there is time; the fewest that show a fault."""
    known = set()
    while time.monotonic() < until and len(known) < 10:
        way = random.choice([way for way in WAYS if any(word in way for word in words.split(','))] or list(WAYS))
        some = random.sample(list(pieces), 8)
        lines = lambda names: [line for name in names for line in [*pieces[name], ':key Escape', ':key Escape']]
        if not lost(program, begun, way, lines(some)):
            continue
        for name in list(some):
            fewer = [each for each in some if each != name]
            if lost(program, begun, way, lines(fewer)):
                some = fewer
        what = lost(program, begun, way, lines(some))
        if (way, what) not in known:
            known.add((way, what))
            answers.tell(f'all is there when it was {way}', 'kept', f"{' + '.join(some) or 'nothing'}: {what}")
    return len(known)
