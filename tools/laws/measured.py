"""Curves as a list program prints them, measured by points along them."""
import math
import re

import numpy

ALONG = 1500  # points of a round piece


def objects(text):
    """The groups of each object: a code and its numbers or its text."""
    found = []
    for each in re.split(r'^(?=\(\(-1 )', text, flags=re.M)[1:]:
        groups = []
        for code, word, numbers in re.findall(r'\((\d+) (?:\. "([^"]*)"|(?:\. )?([-\d. e+]+))\)', each.replace('\n', ' ')):
            if code != '5':  # its handle
                groups.append((int(code), [float(number) for number in numbers.split()] if numbers else word))
        found.append(groups)
    return found


def kind(groups):
    return dict(reversed(groups))[0]


def numbers(groups, code):
    return [value for each, value in groups if each == code]


def number(groups, code, otherwise=0.0):
    return next((value[0] for each, value in groups if each == code), otherwise)


def round_about(centre, radius, start, end):
    turns = numpy.linspace(start, end, ALONG)
    return numpy.column_stack([centre[0] + radius * numpy.cos(turns), centre[1] + radius * numpy.sin(turns)])


def bulging(start, end, bulge):
    """A segment of a polyline."""
    start, end = numpy.array(start[:2]), numpy.array(end[:2])
    if abs(bulge) < 1e-12:
        return numpy.array([start, end])
    chord = end - start
    middle, across = (start + end) / 2, numpy.array([-chord[1], chord[0]])
    centre = middle + across * (1 - bulge ** 2) / (4 * bulge)
    begin = math.atan2(*(start - centre)[::-1])
    return round_about(centre, math.dist(start, centre), begin, begin + 4 * math.atan(bulge))


def spline(groups):
    """By the rule of its control points."""
    degree, knots = int(number(groups, 71)), numpy.array([value[0] for value in numbers(groups, 40)])
    points = numpy.array([value[:2] for value in numbers(groups, 10)])
    weights = numpy.array([value[0] for value in numbers(groups, 41)] or [1.0] * len(points))
    whole = numpy.column_stack([points * weights[:, None], weights])
    found = []
    for t in numpy.linspace(knots[degree], knots[-degree - 1], ALONG):
        span = min(max(int(numpy.searchsorted(knots, t, 'right')) - 1, degree), len(points) - 1)
        near = [whole[i] for i in range(span - degree, span + 1)]
        for level in range(1, degree + 1):
            for i in range(degree, level - 1, -1):
                low, high = knots[i + span - degree], knots[i + 1 + span - level]
                share = (t - low) / (high - low) if high > low else 0
                near[i] = near[i - 1] * (1 - share) + near[i] * share
        found.append(near[degree][:2] / near[degree][2])
    return numpy.array(found)


def points_of(groups):
    """Along a curve, from its start to its end."""
    what, up = kind(groups), next(iter(numbers(groups, 210)), [0, 0, 1])[2]
    if what == 'LINE':
        return numpy.array([numbers(groups, 10)[0][:2], numbers(groups, 11)[0][:2]])
    if what == 'LWPOLYLINE':
        corners, bulges = numbers(groups, 10), [value[0] for value in numbers(groups, 42)] or [0.0] * len(numbers(groups, 10))
        if int(number(groups, 70)) & 1:
            corners = corners + corners[:1]
        found = numpy.concatenate([bulging(a, b, bulge) for a, b, bulge in zip(corners, corners[1:], bulges)])
    elif what == 'CIRCLE':
        found = round_about(numbers(groups, 10)[0], number(groups, 40), 0, 2 * math.pi)
    elif what == 'ARC':
        start, end = number(groups, 50), number(groups, 51)
        found = round_about(numbers(groups, 10)[0], number(groups, 40), start, end + 2 * math.pi * (end <= start))
    elif what == 'ELLIPSE':
        centre, long = (numpy.array(numbers(groups, code)[0][:2]) for code in (10, 11))
        short = numpy.array([-long[1], long[0]]) * number(groups, 40) * up
        start, end = number(groups, 41), number(groups, 42, 2 * math.pi)
        turns = numpy.linspace(start, end + 2 * math.pi * (end <= start), ALONG)[:, None]
        return centre + long * numpy.cos(turns) + short * numpy.sin(turns)
    elif what == 'SPLINE':
        return spline(groups)
    else:
        return None
    return found * [up, 1] if up < 0 else found


def length(points):
    return float(numpy.hypot(*numpy.diff(points, axis=0).T).sum())


def area(points):
    x, y = (points - points[0]).T
    return abs(float(numpy.dot(x, numpy.roll(y, -1)) - numpy.dot(y, numpy.roll(x, -1)))) / 2


def spread(points, count=300):
    """As many places in equal distances."""
    steps = numpy.concatenate([[0], numpy.cumsum(numpy.hypot(*numpy.diff(points, axis=0).T))])
    places = numpy.linspace(0, steps[-1], count)
    return numpy.column_stack([numpy.interp(places, steps, points[:, 0]), numpy.interp(places, steps, points[:, 1])])


def distances(places, points):
    """From each place to the curve."""
    a, b = points[:-1], points[1:]
    along = b - a
    squares = numpy.maximum((along ** 2).sum(1), 1e-300)
    share = (((places[:, None] - a) * along).sum(2) / squares).clip(0, 1)
    return numpy.sqrt((((a + share[..., None] * along) - places[:, None]) ** 2).sum(2).min(1))


def size_of(points):
    return float(numpy.ptp(points, axis=0).max())


def is_closed(points):
    return math.dist(points[0], points[-1]) < 1e-6 * size_of(points)


def crossings(points, others):
    """Where along the curve, as a length from its start, it crosses others."""
    found, steps = [], numpy.concatenate([[0], numpy.cumsum(numpy.hypot(*numpy.diff(points, axis=0).T))])
    for other in others:
        a, b, c, d = points[:-1, None], points[1:, None], other[None, :-1], other[None, 1:]
        u, v, w = b - a, d - c, c - a
        cross = u[..., 0] * v[..., 1] - u[..., 1] * v[..., 0]
        with numpy.errstate(divide='ignore', invalid='ignore'):
            s = (w[..., 0] * v[..., 1] - w[..., 1] * v[..., 0]) / cross
            t = (w[..., 0] * u[..., 1] - w[..., 1] * u[..., 0]) / cross
        i, j = ((s >= 0) & (s < 1) & (t >= 0) & (t < 1)).nonzero()
        found += [float(steps[k] + s[k, m] * (steps[k + 1] - steps[k])) for k, m in zip(i, j)]
    return sorted(found)
