"""Laws about what is typed and what comes of it: manners of typing, refusals, names and files."""
import json
import re
import time
from pathlib import Path

HERE = Path(__file__).resolve().parent


def entries(line):
    """What is typed up to each space, as people type it; what stands in quotes is one."""
    return re.findall(r'(?:"[^"]*"|[^ "])* ?', line)[:-1] or ['']


PLACE = re.compile(r'(\d+(?:\.\d)?),(\d+(?:\.\d)?) ?')


def clicked(lines):
    """The same lines with clicks for places on a grid of 0.1: the window shows 20 units of height about 6,4."""
    pixels, done = 40, []
    for line in lines:
        if not line or line.startswith((':', '(')):
            done.append(line)
            continue
        for entry in entries(line):
            place = PLACE.fullmatch(entry)
            if place:
                x, y = (float(part) for part in place.groups())
                done.append(f':click {600 + round((x - 6) * pixels)} {400 - round((y - 4) * pixels)}')
            else:
                done.append(typed(entry))
        if not place or entry.endswith(' '):
            done.append(r':type \n')
    return done


def by_a_program(lines):
    """The same lines as calls of a list program."""
    done, answers = [], []
    for line in [*lines, ':key Escape']:
        if line.startswith((':', '(')):
            done += [f"(command {' '.join(answers)})"] * bool(answers) + [line]
            answers = []
        else:
            each = [entry.strip().strip('"') for entry in entries(line)] + [''] * line.endswith(' ')
            answers += [json.dumps(entry, ensure_ascii=False) for entry in each]
    return done


def typed(entry):
    """As the window's side of a script types it."""
    return ':type ' + entry.replace('\\', '\\\\')


def picked_first(lines):
    """The same lines with all selected before the command in place of ALL as its first answer."""
    done = []
    for line in lines:
        command = re.fullmatch(r'([-\w]+) ALL (?: (.*))?', line)
        done += ['(sssetfirst nil (ssget "_A"))', ' '.join(filter(None, command.groups()))] if command else [line]
    return done


MANNERS = {'': list, 'CLICKED': clicked, 'PROGRAM': by_a_program, 'PICKED': picked_first}


def typed_in_a_manner(lines, between):
    """The same lines with something else done between one answer and the next, such as ':move 60 700'."""
    if between in MANNERS:
        return MANNERS[between](lines)
    done = []
    for line in lines:
        if not line or line.startswith((':', '(')):
            done.append(line)  # TEXT takes an empty line behind its own along
            continue
        for entry in entries(line):
            done += [between, typed(entry)]
        done[-1] += r'\n'
    return done


def table(name):
    return [line for line in (HERE / name).read_text('utf-8').split('\n') if line and not line.startswith('; ')]


def tell(law, view, what):
    print(f'{law} [{view}]: {what}', flush=True)
    return 1


def played(program, lines):
    """What a script said, its exit code, and the files that it made."""
    folder = program.new_folder()
    before = set(folder.rglob('*'))
    text, code = program.run(lines, folder)
    made = {path.name for path in set(folder.rglob('*')) - before if path.is_file() and 'settings' not in path.parts}
    return text, code, made - {'script.txt', 'said.txt'}


def refusals(program, words, until):
    """What can't be done is told by the exit code, typed or in a program, and a program ends there."""
    faults = 0
    for line in table('refused.txt'):
        if time.monotonic() > until or not any(word in line for word in words.split(',')):
            continue
        prepared, _, asked = line.rpartition(' | ')
        prepared = prepared.split(' | ') if prepared else []
        finds = '50,50' in asked and not asked.startswith('ERASE')  # which goes on: nothing is left to be done
        for way in ['typed', 'by a program'] + ['by a program that has found nothing'] * finds:
            answers = asked.split('\\n')
            if way != 'typed':
                each = [entry.strip() for line in answers for entry in entries(line) + [''] * line.endswith(' ')]
                typed = ' '.join('"' + entry.replace('"', '') + '"' for entry in each)
                typed = typed.replace('"50,50"', 'nil') if 'nothing' in way else typed
                answers = [f'(progn (command {typed}) (princ "\\nWENT ON"))']
            text, code, _ = played(program, ['LINE 1,1 5,3 ', *prepared, *answers, ':key Escape', ':key Escape'])
            if code != 2:
                faults += tell('refused, ' + way, 'refused', f'ends with {code}: {asked}')
            elif way != 'typed' and re.search('^WENT ON', text, re.M):
                faults += tell('refused, ' + way, 'refused', f'the program goes on: {asked}')
    return faults


NAMES = ['plan', 'plan.dwg', 'PLAN.DWG', 'plan v1.2', 'Größe über alles', 'план', '図面', "O'Neill", 'a+b (2) #3', '100%', 'two  blanks']
WAYS_TO_WRITE = {
    'saved as': ('SAVEAS 2018', 'dwg'),
    'saved': ('SAVE', 'dwg'),
    'written out': ('-WBLOCK', 'dwg'),
    'exchanged': ('DXFOUT', 'dxf'),
}


def files(program, words, until):
    """The file that was asked for is written, that one alone, as often as one likes, and opens again."""
    faults = 0
    for way, (command, ending) in WAYS_TO_WRITE.items():
        for name in NAMES:
            if time.monotonic() > until or not any(word in way for word in words.split(',')):
                continue
            name = re.sub(r'(?i)\.dwg$', lambda found: '.' + (ending.upper() if found[0].isupper() else ending), name)
            wanted = name if name.lower().endswith('.' + ending) else f'{name}.{ending}'
            behind = {'written out': ['*'], 'exchanged': ['']}.get(way, [])
            write = [command, f'"{name}"', *behind]
            text, code, made = played(program, ['CIRCLE 3,3 2', *write, 'CIRCLE 6,3 2', *write, ':close', f':open {wanted}',
                                                '(princ (strcat "\\nHOLDS " (itoa (sslength (ssget "_X" (quote ((0 . "CIRCLE"))))))))'])
            made = {each for each in made if not each.lower().endswith('.bak')}
            if made != {wanted}:
                faults += tell(way, 'files', f'"{name}" became {sorted(made) or "nothing"}')
            elif code or not re.search('^HOLDS 2', text, re.M):
                faults += tell(way, 'files', f'"{name}" ends with {code}, or lacks the second circle')
    return faults


RECORDS = {
    'layer': ('-LAYER M {} ', '-LAYER S {} ', 'LAYER'),
    'view': ('-VIEW S {}', '-VIEW R {}', 'VIEW'),
    'coordinate system': ('UCS S {}', 'UCS R {}', 'UCS'),
    'text style': ('-STYLE {} txt;;;;;;', '-STYLE {} txt;;;;;;', 'STYLE'),
    'block': ('-BLOCK {} 0,0 L ', '-INSERT {} 1,1 1 1 0', 'BLOCK'),
    'tiles': ('-VPORTS 2 V;-VPORTS S {}', '-VPORTS SI;-VPORTS R {}', 'VPORT'),
    'layout': ('-LAYOUT N {}', '-LAYOUT S {};MODEL', 'ZORV_LAYOUT'),
    'layer state': ('-LAYER A S {}   ', '-LAYER A R {}  ', 'LayerStates'),
    'group': ('-GROUP C {};;L ', '-GROUP S {} Y', 'ZORV_GROUP'),
}
WORDS = ['Outer walls', 'Wand außen', 'Стена 1', '壁', "O'Neill", 'a+b (2) #3', '100%', 'two  blanks', '~rest', 'old [1]', '@home',
         'No. 1.5', '-', '2', 'ALL', 'L', 'Ø 50±1', 'x' * 200]


def names(program, words, until):
    """Names arrive whole, also in drawings and exchange files, and can be chosen by what they are called."""
    faults = 0
    for kind, (make, choose, name_of_table) in RECORDS.items():
        for name in WORDS:
            if time.monotonic() > until or not any(word in kind for word in words.split(',')):
                continue
            quoted = f'"{name}"'
            search = (f'(tblsearch "{name_of_table}" {quoted})' if name_of_table.isupper() and '_' not in name_of_table else
                      f'(dictsearch (cdar (dictsearch (namedobjdict) "{name_of_table}")) {quoted})')
            found = f'(princ (strcat "\\nFOUND " (if {search} "it" "nothing")))'
            text, code, _ = played(program, [
                'CIRCLE 3,3 2', *make.format(quoted).split(';'), found, *choose.format(quoted).split(';'), 'SAVEAS 2018', 'out.dwg',
                'DXFOUT', 'out.dxf', '', ':close', ':open out.dwg', found, ':close', ':open out.dxf', found])
            if code or len(re.findall('^FOUND it', text, re.M)) != 3:
                faults += tell(kind, 'names', f'{quoted} ends with {code}, or is lost on the way')
    return faults


TABLES = {'refused': refusals, 'files': files, 'names': names}
