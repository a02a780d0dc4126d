"""Undo goes back through any work, also from sheet to sheet and from one coordinate system to another, and redo forth again."""
import random
import re
import shutil
import time

import answers
import compare
import steps

# A script does nothing for a sheet that it couldn't enter.
SHEETS = [f'(if (member (quote (3 . "{name}")) (dictsearch (namedobjdict) "ZORV_LAYOUT")) (command "-LAYOUT" "S" "{name}"))'
          for name in ('Layout1', 'Layout2', 'Extra')]
TURNS = [*SHEETS, 'MODEL', '(if (= 0 (getvar "TILEMODE")) (command "MSPACE"))', '(if (= 0 (getvar "TILEMODE")) (command "PSPACE"))',
         '-LAYOUT N Extra', '-LAYOUT N Layout2', '-LAYOUT D Extra',
         '-LAYOUT D Layout1', '-LAYOUT C Layout1 Copied', 'CTAB Layout1', 'TILEMODE 1', 'TILEMODE 0', '-VPORTS 2 V', '-VPORTS SI',
         'MVIEW 1,1 5,5', 'MVIEW OFF ALL ', 'VPLAYER F RED C ', 'UCS Z 30', 'UCS W', 'UCS Move 1,2,3', 'UCS X 90', 'UCS P',
         'LINE 1,1 4,4 ', 'CIRCLE 3,3 1', 'ERASE ALL ', 'ZOOM 0.5x', 'PLAN C', 'ZOOM C 6,4 15', 'VPOINT -1,-1.5,1', 'VSCURRENT H',
         'VSCURRENT 2', 'MVIEW 1,1 9,7', 'MVIEW F ALL ', '-XREF A other.dwg 1,1 2 2 10', '-XREF A holds.dwg 9,1 2 2 10', '-XREF U *', '-XREF R *',
         '-XREF B *', '-XREF D *', '-LAYER F *|* ', '-LAYER C 3 *|* ', r'-LAYER A S KEPT\n\n', r'-LAYER A R KEPT\n\n', '-LAYER F GREEN ', '-LAYER OFF RED ']
# Points are typed in the coordinate system that the variables name.
PLACED = ('(princ (strcat "\\nPLACED " (if (and (equal (trans (quote (1 0 0)) 1 0 T) (getvar "UCSXDIR") 1e-6)'
          ' (equal (trans (quote (0 0 0)) 1 0) (getvar "UCSORG") 1e-6)) "well" "elsewhere") "\\n"))')
PICTURE = re.compile(r'\s*\(310\s+\.\s+"[0-9A-F\s]*"\)(\s+(?=\)))?|^@EXP\w+ .*', re.M)  # of a sheet in its tab; light alone
FEW = 50  # pixels: an edge beside another one may lie in either of two columns
STEPS = 4  # that are taken back and redone one by one


def state_at(name):
    return [f'(state "{name}")', PLACED, ':move 1196 796', f':picture {name}.png']


def fault(program, begun, commands):
    """What differs between a state and the same one on the way back or forth, or between their pictures."""
    folder = program.new_folder()
    try:
        return fault_in(folder, program, begun, commands)
    finally:
        shutil.rmtree(folder, ignore_errors=True)


def fault_in(folder, program, begun, commands):
    lines, count = [*begun, *state_at('0')], len(commands)
    for number, command in enumerate(commands, 1):
        # Enter repeats the last command, which may not be UNDO.
        # The last REDRAW takes away the circles where a hatch has found no outline.
        lines += ['UNDO M', 'REDRAW', *command.split(r'\n'), ':key Escape', ':key Escape', 'REDRAW', *state_at(number)]
    lines += ['REGENALL', *state_at('drawn anew')]
    for number in reversed(range(count)):
        lines += ['UNDO B', *state_at(f'{number} again')]
    lines += ['MREDO A', *state_at(f'{count} again')]
    for step in range(STEPS):
        lines += ['U', *state_at(f'back {step}')]
    for step in reversed(range(STEPS)):
        lines += ['MREDO 1', *state_at(f'forth {step}')]
    text, code = program.run(lines, folder)
    states = {name: steps.state_of(PICTURE.sub('', state))
              for name, state in steps.states_in(text).items()}
    if len(states) != 2 * count + 3 + 2 * STEPS:
        return f'ends with {code}'
    if re.search('^PLACED elsewhere', text, re.M):
        return 'points are typed in another system than UCSXDIR says'
    pairs = [(str(count), 'drawn anew')]
    pairs += [(str(number), f'{number} again') for number in range(count, -1, -1)]
    pairs += [(f'back {step - 1}' if step else str(count), f'forth {step}') for step in reversed(range(STEPS))]
    for one, other in pairs:
        if states[one] != states[other]:
            return f'{one}, {other}: {steps.unlike(states[one], states[other])}'
        if compare.pixels_that_differ(folder / f'{one}.png', folder / f'{other}.png', FEW):
            return f'{one}, {other}: pictures differ'
    return ''


def walks(program, words, until, begun, tried):
    """Commands at random, as long as there is time; the fewest that show a fault."""
    tried = [each for each in tried if any(word in each for word in words.split(','))]
    faults = 0
    while time.monotonic() < until and faults < 10:
        commands = [random.choice(TURNS if random.random() < 0.5 or not tried else tried) for _ in range(random.randint(3, 9))]
        if not fault(program, begun, commands):
            continue
        for command in list(commands):
            fewer = [each for each in commands if each is not command]
            if fewer and fault(program, begun, fewer):
                commands = fewer
        faults += answers.tell('undo goes back, redo forth', 'walks', f"{' + '.join(commands)}: {fault(program, begun, commands)}")
    return faults
