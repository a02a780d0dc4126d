"""What was taken back leaves nothing behind: the next command does what it does without it. REDO brings all of it again.
A drawing that was saved and opened goes on as if it had stayed open."""
import random
import re
import shutil
import time

import answers
import compare
import kept
import steps
import walks

# Handles count on, each has a folder, and pasted blocks get names at random.
OWN = re.compile(r'\((5|105|1005) \. "[0-9A-F]+"\)|(?<=_ObjId )\w+|(?<=")/[^"\s]*/(?=[^"/\s]*")|(?<="Clip-)\w+')


def typed(command):
    return [*command.split(r'\n'), ':key Escape', ':key Escape']


def to_take_back(command):
    return ['UNDO M', 'REDRAW', *typed(command)]  # Enter repeats the last command, which may not be UNDO


def left(program, lines):
    """The state and the picture at the end. Nobody has read anything before, which would let others follow sooner."""
    folder = program.new_folder()
    text, code = program.run([*lines, '(state "left")', ':move 1196 796', ':picture left.png'], folder)
    found = re.search(r'^@begin left$(.*?)^@end$', text, re.M | re.S)
    return folder, kept.state_of(OWN.sub('', found[1]), 'saved') if found else code


def fault(program, *ways):
    """What differs after two ways to the same."""
    folders, states = zip(*(left(program, lines) for lines in ways))
    try:
        if any(isinstance(state, (int, str)) for state in states):
            return '' if isinstance(states[0], (int, str)) else f'ends with {states[1]}'
        if states[0] != states[1]:
            return steps.unlike(*states)
        return 'pictures differ' if compare.pixels_that_differ(folders[0] / 'left.png', folders[1] / 'left.png', walks.FEW) else ''
    finally:
        for folder in folders:
            shutil.rmtree(folder, ignore_errors=True)


def fault_after_undo(program, begun, before, command):
    return fault(program, [*begun, *typed(command)], [*begun, *to_take_back(before), 'UNDO B', *typed(command)])


def fault_after_redo(program, begun, before, command):
    done = [*begun, *typed(before), *to_take_back(command)]
    return fault(program, done, [*done, 'UNDO B', 'MREDO A'])


def fault_after_opening(program, begun, before, command):
    done = [*begun, *typed(before)]
    return fault(program, [*done, *typed(command)], [*done, *kept.WAYS['saved'], *steps.defined(begun), *typed(command)])


LAWS = {'what was opened again goes on as before': fault_after_opening, 'what was taken back leaves nothing behind': fault_after_undo, 'what was redone is as it was done': fault_after_redo}


def undone(program, words, until, begun, tried):
    tried = [each for each in tried if any(word in each for word in words.split(','))]
    known = set()
    while len(tried) > 1 and time.monotonic() < until and len(known) < 10:
        before, command = random.sample(tried, 2)
        for law, fault_of in LAWS.items():
            what = fault_of(program, begun, before, command)
            if what and what not in known:
                known.add(what)
                answers.tell(law, 'undone', f'{before}, then {command}: {what}')
    return len(known)
