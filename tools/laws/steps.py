"""U takes back all of a command, and what is left of it when Escape ends it in between."""
import random
import re
import time
from collections import Counter

import answers

# Prints all objects, tables and dictionaries of the drawing, and the variables that belong to it.
STATE = [
    r'(defun put (what l) (princ "\n@") (princ what) (princ " ") (prin1 l))',
    r'''(defun held (name e deep / k) (foreach each (entget e '("*")) (cond ((= (car each) 3) (setq k (cdr each)))'''
    r''' ((and k (member (car each) '(350 360))) (put (strcat name "/" k) (entget (cdr each) '("*")))'''
    r''' (if (and (< deep 4) (= "DICTIONARY" (cdr (assoc 0 (entget (cdr each)))))) (held (strcat name "/" k) (cdr each) (1+ deep)))'''
    r''' (setq k nil)))))''',
    r'''(defun state (what / e r) (princ (strcat "\n@begin " what "\n")) (setq e (entnext))'''
    r''' (while e (put "object" (entget e '("*"))) (setq e (entnext e)))'''
    r''' (foreach kind '("LAYER" "LTYPE" "STYLE" "DIMSTYLE" "VIEW" "UCS" "APPID" "BLOCK") (setq r (tblnext kind T))'''
    r''' (while r (put kind (entget (tblobjname kind (cdr (assoc 2 r))) '("*"))) (setq r (tblnext kind))))'''
    r''' (held "" (namedobjdict) 0) (foreach each variables (put each (getvar each))) (put "tiles" (mapcar 'cdr (vports))) (princ "\n@end\n") (princ))''',
]
VARIABLES = re.compile(r'^ZR_VARIABLE\((\w+),\s*\w+,\s*Drawing,', re.M)
OF_TIME = re.compile('TD|EXTM|SHEETINUSE')
STRING = r'"(?:[^"\\]|\\.)*"'
OF_BODY = re.compile(rf'(?<=ZrDbModelerGeometry"\) \(70 \. 1\)) (?:\(1 \. {STRING}\) ){{2}}((?:\([13] \. {STRING}\) ?)*)')
APPROACHED = re.compile(r""":'><\+,\*- [^"]*""")  # surfaces that are written as splines, in the cipher of bodies


def states_in(text):
    """What (state "name") has printed, by name. A program that failed may have said a lot, and ended no state."""
    return dict(re.findall(r'^@begin ([^\n]*)$(.*?)^@end$', text, re.M | re.S))


def state_of(text):
    """What each line tells, rounded, without names that change."""
    text = re.sub(r'\s+', ' ', text)
    text = re.sub(r'(\(0 \. "LAYOUT"\).*?)\(14 [^()]*\) \(15 [^()]*\)', r'\1', text)  # how far it reached so far
    text = OF_BODY.sub(edges_in_order, text)
    cuts = 2 | 4
    if (mode := re.search(r'@VIEWMODE (\d+)', text)) and not int(mode[1]) & cuts:
        text = re.sub(r'@(FRONT|BACK)Z [^@]*', '', text)  # likewise, for planes that cut nothing
    text = re.sub(r'<[^<>]*>', '', text)
    text = re.sub(r'-?\d+\.\d+(e[-+]?\d+)?', lambda found: f'{round(float(found[0]), 6) + 0:g}', text)
    return Counter(re.sub(r'(?<=^tiles \().*', others_in_order, each) for each in text.split(' @'))


def edges_in_order(body):
    """They may be written in another one, where they have other numbers, and faces that no plain surface has are
    approached anew each time. Its first lines tell when it was made."""
    lines = re.sub(r'"\) \([13] \. "', '', body[1]).split('|')
    return ' '.join(sorted(readable(re.sub(r'^\W*r\w+|\{\w+', '', re.sub(APPROACHED, '', line))) for line in lines))


def readable(line):
    """So that its numbers can be rounded: REDO turns a body anew."""
    clear = ''.join(each if each == ' ' else chr(159 - ord(each)) for each in line.replace('\\\\', '\\') if ord(each) < 127)
    return re.sub('[@<>]', '', clear)


def others_in_order(tiles):
    """The current one is the first; which of the others was used before is no part of the drawing."""
    first, *others = re.findall(r'\(\([^()]*\) \([^()]*\)\)', tiles[0])
    return ' '.join([first, *sorted(others)])


def unlike(one, other):
    """The first thing that differs, in a few words."""
    lost, new = (next(iter(sorted((a - b).elements())), '') for a, b in ((one, other), (other, one)))
    before, after = (re.findall(r'\([^()]*\)', each) or [each] for each in (lost, new))
    come, gone = ([each for each in a if each not in b][:2] for a, b in ((after, before), (before, after)))
    return f"{(lost or new)[:30]}: {' '.join(gone)[:60] or 'nothing'} became {' '.join(come)[:60] or 'nothing'}"


def trials(command):
    """The whole command, and as much of it as was answered when Escape comes."""
    lines = command.split(r'\n')
    yield lines
    if not command.startswith(('(', ':')):
        typed = [entry for line in lines for entry in answers.entries(line)]
        for count in range(1, len(typed)):
            yield [answers.typed(entry.rstrip()) + r'\n' for entry in typed[:count]]


def shown(lines):
    return ' '.join(re.sub(r'^:type (.*)\\n$', r'\1', line) for line in lines)


AT_ONCE = 6  # commands of one script


def begun(settings, parts, variables):
    """A drawing with something for all commands, and what tells its state."""
    names = ' '.join(f'"{name}"' for name in VARIABLES.findall(variables) if not OF_TIME.match(name))
    return [*settings, *STATE, f"(setq variables '({names}))", *parts['drawn']]


def defined(begun):
    """The functions of these lines: a drawing that was opened hasn't got them."""
    return [line for line in begun if line in STATE or line.startswith('(setq variables')]


def steps(program, words, until, begun, tried):
    """Each command in the same drawing: U brings it back to what it was."""
    chosen, faults = [each for each in tried if any(word in each for word in words.split(','))], 0
    while chosen and time.monotonic() < until:
        faults += wrong_steps(program, begun, chosen[:AT_ONCE])
        chosen = chosen[AT_ONCE:]
    return faults


def wrong_steps(program, begun, commands):
    tried = [(command, lines) for command in commands for lines in trials(command)]
    script = [*begun]
    for number, (_, lines) in enumerate(tried):
        script += [f'(state "{number}")', *lines, *[':key Escape'] * 2, f'(state "{number} done")', 'U', f'(state "{number} U")']
    text, _, _ = answers.played(program, script)
    states = states_in(text)
    known = set()
    for number, (command, lines) in enumerate(tried):
        before, done, after = (state_of(states.get(f'{number}{what}', '')) for what in ('', ' done', ' U'))
        if command in known:
            continue
        if before != after:
            known.add(command)
            answers.tell('U takes all of a command back', 'steps', f"{shown(lines)}: {unlike(before, after)}")
        elif lines == command.split(r'\n') and before == done:
            known.add(command)
            answers.tell('commands do something', 'steps', command)
    return len(known)


# What commands get, also after others were taken back: the last object, alone and with a place on it.
LAST = '(setq one (entlast) there (list one (cond ((cdr (assoc 10 (entget one)))) (\'(3.0 2.0 0.0)))))'


def on_anything(program, words, until, begun, commands, pieces):
    """Commands for one object, tried on the last one of each piece: none ends the program, and each can be taken back."""
    faults = 0
    for name in random.sample(list(pieces), len(pieces)):
        if time.monotonic() > until or not any(word in name for word in words.split(',')):
            continue
        script = [*begun, *pieces[name], LAST, '(state "0")']
        for number, command in enumerate(commands, 1):
            # Enter repeats the last command, which may not be UNDO.
            script += ['UNDO M', 'REDRAW', *command.split(r'\n'), *[':key Escape'] * 2, 'UNDO B', f'(state "{number}")']
        text, code, _ = answers.played(program, script)
        states = states_in(text)
        for number, command in enumerate(commands, 1):
            if str(number) not in states:
                faults += answers.tell('commands for anything', 'anything', f'{command} on {name}: ends with {code}')
                break
            before, after = (state_of(states[str(each)]) for each in (number - 1, number))
            if before != after:
                faults += answers.tell('undo takes all of a command back', 'anything', f'{command} on {name}: {unlike(before, after)}')
    return faults
