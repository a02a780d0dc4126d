"""What was taken back leaves nothing behind: the next command does what it does without it."""
import random
import re
import shutil
import time

import answers
import compare
import steps
import walks

# Handles count on, each has a folder, and pasted blocks get names at random.
OWN = re.compile(r'\((5|105|1005) \. "[0-9A-F]+"\)|(?<=_ObjId )\w+|(?<=")/[^"\s]*/(?=[^"/\s]*")|(?<="Clip-)\w+')


def left(program, begun, command, before):
    """The state and the picture after a command, which may follow one that was taken back."""
    folder = program.new_folder()
    lines = [*begun]
    if before:
        lines += ['UNDO M', 'REDRAW', *before.split(r'\n'), ':key Escape', ':key Escape', 'UNDO B']
    lines += [*command.split(r'\n'), ':key Escape', ':key Escape', '(state "left")', ':move 1196 796', ':picture left.png']
    text, code = program.run(lines, folder)
    found = re.search(r'^@begin left$(.*?)^@end$', text, re.M | re.S)
    return folder, steps.state_of(OWN.sub('', walks.PICTURE.sub('', found[1]))) if found else code


def fault(program, begun, command, before):
    folders, states = zip(left(program, begun, command, ''), left(program, begun, command, before))
    try:
        if any(isinstance(state, (int, str)) for state in states):
            return '' if isinstance(states[0], (int, str)) else f'ends with {states[1]}'
        if states[0] != states[1]:
            return steps.unlike(*states)
        return 'pictures differ' if compare.pixels_that_differ(folders[0] / 'left.png', folders[1] / 'left.png', walks.FEW) else ''
    finally:
        for folder in folders:
            shutil.rmtree(folder, ignore_errors=True)


def undone(program, words, until, begun, tried):
    tried = [each for each in tried if any(word in each for word in words.split(','))]
    known = set()
    while len(tried) > 1 and time.monotonic() < until and len(known) < 10:
        command, before = random.sample(tried, 2)
        what = fault(program, begun, command, before)
        if what and what not in known:
            known.add(what)
            answers.tell('what was taken back leaves nothing behind', 'undone', f'{before}, then {command}: {what}')
    return len(known)
