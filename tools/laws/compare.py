"""Tells whether two pictures, or two lists of objects, show the same."""
import math
import re
from collections import Counter

import numpy
from PIL import Image, ImageChops, ImageFilter

FEW = 32  # pixels that may differ: rims of filled circles have as many where their corners lie elsewhere
UNLIKE = 25  # of 255, blurred: a line that is missing makes 40, one that runs between two pixels up to 24


def pixels_that_differ(one, other, few=FEW, unlike=UNLIKE):
    """How many have nothing like them nearby in the other picture: lines may be rounded and smoothed another way."""
    one, other = (Image.open(path).convert('RGB') for path in (one, other))
    if one.size != other.size:
        return one.width * one.height
    where = ImageChops.difference(one, other).getbbox()
    if not where:
        return 0
    left, top, width, height = max(0, where[0] - 8), max(0, where[1] - 8), one.width, one.height
    where = left, top, where[2] + 8, where[3] + 8
    one, other = (numpy.asarray(each.crop(where).filter(ImageFilter.BoxBlur(2)), numpy.int16) for each in (one, other))
    rows, columns = (abs(one - other).max(2) > unlike).nonzero()
    # What a pixel at the border was rounded from may lie beyond it.
    inside = (columns + left >= 2) & (rows + top >= 2) & (columns + left < width - 2) & (rows + top < height - 2)
    where = rows[inside], columns[inside]
    if len(where[0]) <= few:
        return 0
    count = alone(one, other, where, unlike) + alone(other, one, where, unlike)
    return count if count > few else 0


def make_black(path):
    """As a printer without colors shows it: each full color is black."""
    with Image.open(path) as picture:
        darkest = numpy.asarray(picture.convert('RGB')).min(2)
    Image.fromarray(darkest).convert('RGB').save(path)


def alone(one, other, where, unlike):
    """How many of these pixels have no neighbour of their color in the other picture."""
    rows, columns = where
    wanted, least = one[rows, columns], numpy.full(len(rows), 999, numpy.int16)
    for y in range(-2, 3):
        for x in range(-2, 3):
            near = other[(rows + y).clip(0, other.shape[0] - 1), (columns + x).clip(0, other.shape[1] - 1)]
            least = numpy.minimum(least, abs(wanted - near).max(1))
    return int((least > unlike).sum())


def places_drawn(picture):
    """Where it differs much from the background, but for its borders with their buttons and signs."""
    pixels = numpy.asarray(Image.open(picture).convert('RGB'), numpy.int16)
    much, border = 120, 50
    rows, columns = (abs(pixels - pixels[pixels.shape[0] // 2, 3]).max(2) > much).nonzero()
    return [(x, y) for x, y in zip(columns.tolist(), rows.tolist())
            if border < x < pixels.shape[1] - border and border < y < pixels.shape[0] - border]


def uprighted(line):
    """What is upside down is as well mirrored to the side, half a turn on: texts say the one or the other, and blocks."""
    if re.search(r'\(0 \. "(TEXT|ATTRIB|ATTDEF)"', line) and (way := re.search(r'\(71 \. ([46])\)', line)):
        line = line.replace(way[0], f'(71 . {int(way[1]) ^ 6})')
    elif '(0 . "INSERT")' in line and '(41 . -' in line:  # with the steps of its rows and columns
        line = re.sub(r'\((4[1245]) \. ([^)]*)\)', lambda each: f'({each[1]} . {-float(each[2])})', line)
    else:
        return line
    return re.sub(r'(?<=\(50 \. )[^)]*', lambda angle: str(float(angle[0]) + math.pi), line)


def without_marks_for_others(line):
    """Their files tell again what is annotative, and how large it is. Own values of sizes count behind any name."""
    line = re.sub(r' ?\("XxAnnotative"( \([^()]*\))*\)', '', line)
    if '{ZORV_ANNOTATION' in line:
        line = re.sub(r'\(1070 \. 40\) \(1040 [^()]*\) ?', '', line)  # DIMSCALE
    line = re.sub(r'"\w+" (?=\(1000 \. "DSTYLE"\))', '', line)
    return re.sub(r' ?\(\(1000 \. "DSTYLE"\) \(1002 \. "{"\) \(1002 \. "}"\)\)', '', line).replace(' (-3)', '')


def objects(text):
    """The printed groups of each object as one text, rounded, without what only names it."""
    def rounded(number):
        return f'{round(float(number[0]) + 1.7e-6, 4) + 0:g}'  # 0.03125 isn't another number for its last bit
    found = []
    for line in re.split(r'^(?=\(\(-1 )', text, flags=re.M)[1:]:
        line = uprighted(line.replace('\n', ' ').rstrip())  # what is too long for a line goes on in the next one
        if '"VIEWPORT")' in line and '(69 . 1)' in line:
            continue  # the sheet itself, as it was seen last
        if re.search(r'\(0 \. "(HATCH|HELIX|3DSOLID|REGION|SURFACE|BODY)"', line):  # inner figures that may differ
            line = '(100 . "'.join(line.split('(100 . "')[:2])
        if '(0 . "SPLINE")' in line:
            line = re.sub(r' ?\(40 [^()]*\)', '', line)  # knots count in any unit
        if 'DIMENSION")' in line:
            # How far its picture, group 2, was moved since it was drawn, and at which place of its line it was made.
            line = re.sub(r' ?\(1[02] [^()]*\)', '', line)
        line = re.sub(r'<Entity name: \w+>', '<>', line)
        line = re.sub(r'(?<=\(5[01] \. )-?\d+\.\d+(e-?\d+)?(?=\))', lambda angle: f'{float(angle[0]) % (2 * math.pi):.9f}', line)
        line = without_marks_for_others(line)
        if 'MULTILEADER")' in line:
            line = re.sub(r'(?<=\(46 \. )[^)]*', lambda angle: f'{round(math.remainder(float(angle[0]), 2 * math.pi), 6) + 0}', line)  # its block turns
        line = re.sub(r'(?<=_ObjId )\w+', '', line)
        line = re.sub(r' ?\(5[01] \. (0\.0+|6\.28318\d+)\)| ?\(102 \. "[^"]*"\)', '', line)
        line = re.sub(r'\((-1|5|330|360|340|350|390|347|348|2|1005) \. ("\*?\w*"|<>)\) ?', '', line)
        found.append(re.sub(r'-?\d+\.\d+(e[-+]?\d+)?', rounded, line))
    return Counter(found)


NUMBER = re.compile(r'-?\d+(?:\.\d+)?(?:e[-+]?\d+)?')


def are_near(one, other):
    """The same but for numbers that lay between two and were rounded to either."""
    return NUMBER.sub('', one) == NUMBER.sub('', other) and all(
        abs(float(a) - float(b)) < 1.5e-4 for a, b in zip(NUMBER.findall(one), NUMBER.findall(other)))


def lists_differ(one, other):
    """In a few words: what is missing or new, or the first groups that differ."""
    lost, new = [], sorted((other - one).elements())
    for each in sorted((one - other).elements()):
        same = next((candidate for candidate in new if are_near(each, candidate)), None)
        new.remove(same) if same else lost.append(each)
    if not lost and not new:
        return ''
    if len(lost) != len(new):
        kinds = [Counter(re.findall(r'\(0 \. "(\w+)"', ' '.join(side))) for side in (lost, new)]
        return 'objects differ: ' + ' / '.join(', '.join(f'{n} {kind}' for kind, n in each.items()) or 'none'
                                               for each in kinds)
    before, after = (re.findall(r'\([^()]*\)', side[0]) for side in (lost, new))
    gone = list((Counter(before) - Counter(after)).elements())
    come = list((Counter(after) - Counter(before)).elements())
    kind = re.search(r'\(0 \. "(\w+)"', lost[0])
    return f"{kind and kind[1]}: {' '.join(gone)[:60] or 'nothing'} became {' '.join(come)[:60] or 'nothing'}"
