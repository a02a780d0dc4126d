// How long a person waits for single acts of the hand, in large drawings of many kinds, and in such with
// twice as much: twice the work may take little more than twice as long. A word leaves out drawings that
// don't begin with it.
#include "million_lines.h"
#include "start_host.h"

#include "host/script.h"
#include "registry/command_registry.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <optional>
#include <span>
#include <sstream>
#include <string>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace
{

// Measures acts in drawings of a given size and of twice that size, and complains about those that
// are slow or grow faster than their work. timesOf sets the size and has measureAside fork a
// child, in which measure runs the drawing's script and then its acts, one after another in the
// same host. The processor times come back through a pipe, and the least of several tries is kept.
// Acts share their drawing, so each begins with what the one before left, and unmeasured ones set
// the scene.
struct Act {
    const char* what; // null: it isn't measured
    const char* script;
    double wanted = 0; // milliseconds of a processor, for the smaller drawing
    int times = 1;     // that the script does it
    double work = 2;   // how much more there is to do in a drawing of twice the size
};

// The acts depend on their order: an open command or a selection left by one is what the next
// works with. Each {n} in script and in the acts becomes the same number.
struct Drawing {
    const char* what;
    int size;           // {n} in scripts
    const char* script; // that makes it
    std::vector<Act> acts;
};

// Places in a field of 1000 x 1000, each time the same.
constexpr const char* atRandom = R"(OSMODE 0
(progn (setq seed 1) (defun rnd () (setq seed (rem (+ (* seed 16807.0) 11) 2147483647.0)) (/ seed 2147483647.0)) (defun at () (list (* 1000 (rnd)) (* 1000 (rnd)) 0.0)) (princ))
)";
// Acts that use it give 4 as their times, which makes the result that of a single move.
constexpr const char* fourMoves = R"(:move 610 410
:wait 60
:move 640 380
:wait 60
:move 580 420
:wait 60
:move 600 390
:wait 60
)";
constexpr const char* stop = ":type \\e\\e\\e\n:wait 60\n";
// Leaves the command waiting for its second point, with two moves already made, so that the first
// preview doesn't fall into the time of the act behind it.
constexpr const char* moveAll = "MOVE ALL\n\n500,500\n:move 620 400\n:wait 60\n:move 600 400\n:wait 60\n";
constexpr const char* pickAll = "(progn (sssetfirst nil (ssget \"_X\")) (princ))\n:move 620 400\n:wait 300\n";

// stop has to stand between the two halves, as it ends the selection before MOVE begins with one
// of its own.
const std::vector<Act> selectedThenMoved{{nullptr, pickAll},
                                         {"the pointer moves while they are selected", fourMoves, 50, 4},
                                         {nullptr, stop},
                                         {nullptr, moveAll},
                                         {"they move with it", fourMoves, 50, 4}};

// A plate with two bores and round corners, in rows.
constexpr const char* plates = R"(BOX 0,0,0 10,6,1
CYLINDER 2,3,0 1 1
CYLINDER 8,3,0 1 1
SUBTRACT 5,0,0

2,2,0 8,2,0

FILLETEDGE R 0.5
0,0,0.5
10,0,0.5
10,6,0.5
0,6,0.5


ARRAY L

R {n} 50 20 15
)";

// {n} is what doubles, and an act's work tells what follows from that. The array of 4 x 50 plates
// becomes one of 8 x 50, twice as many. For append it is 4: every call copies the list so far,
// about 50 million items in all for 10,000 and 200 million for 20,000. The array too large would
// have 9 million parts, then 36 million, but refusing it must not take longer with their number.
const std::vector<Drawing> drawings{
    {"contours",
     50,
     R"((repeat {n} (setq y (* 1000 (rnd)) i 0 pts nil) (repeat 80000 (setq i (1+ i) pts (cons (list 10 (* i 0.0125) (+ y (rnd))) pts))) (entmakex (append '((0 . "LWPOLYLINE") (90 . 80000) (70 . 0)) pts)))
ZOOM W 0,0 1000,1000
OSMODE 4133
:wait 100
)",
     {{nullptr, "LINE 1,1\n:move 620 400\n:wait 60\n"}, {"pointing with usual snaps", fourMoves, 100, 4}}},
    {"plates seen from the front",
     4,
     plates,
     {{nullptr, "VPOINT 0,-1,0\nZOOM E\nOSMODE 4133\nLINE 1,1\n:move 620 400\n:wait 60\n"},
      {"pointing with usual snaps", fourMoves, 100, 4}}},
    {"plates in a hidden view",
     60,
     plates,
     {{nullptr, "VPOINT 1,-1,1\nVSCURRENT Hidden\n:wait 200\n:wheel 600 400 1\n:wait 60\n"},
      {"a notch of the wheel", ":wheel 600 400 1\n:wait 60\n:wheel 600 400 -1\n:wait 60\n", 300, 2},
      {"one is erased", "ERASE L\n\n:wait 60\n", 100}}},
    {"texts", 4000,
     R"((repeat {n} (entmakex (list '(0 . "TEXT") (cons 10 (at)) '(40 . 1.5) '(1 . "Room 12, 34.5 m2"))))
ZOOM W 0,0 1000,1000
)",
     selectedThenMoved},
    {"splines", 2000,
     R"((repeat {n} (setq p (at) pts nil i 0) (repeat 12 (setq i (1+ i) pts (cons (list 11 (+ (car p) (* 4 i)) (+ (cadr p) (* 8 (rnd))) 0.0) pts))) (entmakex (append '((0 . "SPLINE") (70 . 8) (71 . 3) (74 . 12)) (reverse pts))))
ZOOM W 0,0 1000,1000
)",
     selectedThenMoved},
    {"outlines of 10,000 points",
     8,
     R"((progn (setq k 0) (repeat {n} (setq k (1+ k) i 0 pts nil) (repeat 10000 (setq i (1+ i) pts (cons (list 10 (* i 0.1) (+ (* k 50) (rnd))) pts))) (entmakex (append '((0 . "LWPOLYLINE") (90 . 10000) (70 . 0)) pts))))
ZOOM W 0,0 1000,1000
)",
     {{nullptr, pickAll},
      {"the pointer moves while they are selected", fourMoves, 50, 4},
      {nullptr, ":click 600 760\n:click 600 690\n:wait 60\n:click 600 690\n:click 600 760\n:wait 60\n"},
      {"a click on a grip", ":click 600 760\n:wait 60\n", 100},
      {"pulling it", fourMoves, 50, 4},
      {"dropping it", ":click 600 700\n:wait 60\n", 100},
      {nullptr, stop},
      {nullptr, moveAll},
      {"they move with the pointer", fourMoves, 50, 4}}},
    {"blocks",
     15000,
     R"((progn (entmake '((0 . "BLOCK") (2 . "DOOR") (70 . 0) (10 0.0 0.0 0.0))) (entmake '((0 . "LINE") (10 0.0 0.0 0.0) (11 3.0 0.0 0.0))) (entmake '((0 . "ARC") (10 0.0 0.0 0.0) (40 . 3.0) (50 . 0.0) (51 . 1.57))) (entmake '((0 . "ENDBLK"))) (princ))
(repeat {n} (entmake (list '(0 . "INSERT") '(2 . "DOOR") (cons 10 (at)) (cons 50 (rnd)))))
ZOOM W 0,0 1000,1000
)",
     {{nullptr, "ROTATE ALL\n\n500,500\n:move 700 500\n:wait 60\n:move 690 480\n:wait 60\n"},
      {"they turn with the pointer", fourMoves, 50, 4},
      {nullptr, ":type \\e\\e\\e\n:wait 60\nMIRROR ALL\n\n500,500\n:move 700 500\n:wait 60\n:move 690 "
                "480\n:wait 60\n"},
      {"they are mirrored with it", fourMoves, 50, 4}}},
    {"blocks with thousands of doors", 5,
     R"((progn (entmake '((0 . "BLOCK") (2 . "HOUSE") (70 . 0) (10 0.0 0.0 0.0))) (repeat 2000 (setq p (at)) (entmake (list '(0 . "LINE") (cons 10 p) (list 11 (+ 3 (car p)) (cadr p) 0.0))) (entmake (list '(0 . "ARC") (cons 10 p) '(40 . 3.0) '(50 . 0.0) '(51 . 1.57)))) (entmake '((0 . "ENDBLK"))) (princ))
(repeat {n} (entmake (list '(0 . "INSERT") '(2 . "HOUSE") (cons 10 (at)))))
ZOOM W 0,0 2000,2000
)",
     selectedThenMoved},
    {"a shore",
     20000,
     R"((progn (setq i 0 pts nil) (repeat {n} (setq i (1+ i) a (/ (* i 2 pi) {n}) r (+ 400 (/ (* 2000 (rnd)) {n})) pts (cons (list 10 (+ 4512345 (* r (cos a))) (+ 5398765 (* r (sin a)))) pts))) (entmakex (append '((0 . "LWPOLYLINE") (90 . {n}) (70 . 1)) pts)))
ZOOM E
HPNAME SOLID
)",
     {{"it is filled", "-HATCH S L\n\n\n:wait 60\n", 500}}},
    {"a hatch round seats",
     400,
     R"((progn (setq i -1) (repeat {n} (setq i (1+ i) x (+ 20 (* 20 (rem i 48))) y (+ 20 (* 40 (/ i 48)))) (entmakex (list '(0 . "LWPOLYLINE") '(90 . 4) '(70 . 1) (list 10 x y) (list 10 (+ x 15) y) (list 10 (+ x 15) (+ y 20)) (list 10 x (+ y 20))))))
PLINE 0,0 1000,0 1000,1000 0,1000 C
ZOOM E
HPNAME SOLID
-HATCH 5,5

)",
     {{"a seat moves", "MOVE 25,20\n\n0,0\n0,5\n:wait 60\n", 50},
      {"one is erased", "ERASE 45,20\n\n:wait 60\n", 100}}},
    {"a line to be divided",
     4000,
     R"((progn (setq i 0 pts nil) (repeat {n} (setq i (1+ i) pts (cons (list 10 (* i 0.1) (* 3 (sin (* i 0.01)))) pts))) (entmakex (append '((0 . "LWPOLYLINE") (90 . {n}) (70 . 0)) pts)))
ZOOM E
)",
     {{"MEASURE, twice as many marks as corners", "MEASURE L\n0.05\n", 100},
      {nullptr, "U\n"},
      {"DIVIDE into 5000", "DIVIDE L\n5000\n", 100}}},
    {"very many texts",
     100'000,
     R"((repeat {n} (entmakex (list '(0 . "TEXT") (cons 10 (at)) '(40 . 1.5) '(1 . "Room 12, 34.5 m2"))))
ZOOM W 0,0 1000,1000
:wait 100
)",
     {{"seen whole", ":wheel 600 400 -1\n:wait 60\n", 150},
      {"plotted", "-PLOT\n\n\n\n\n/tmp/zorv-bench/texts.pdf\n\n\n", 1500},
      {nullptr, "SAVEAS\n\n/tmp/zorv-bench/texts.dwg\n:close\n"},
      {"opened", ":open /tmp/zorv-bench/texts.dwg\n:wait 60\n", 500}}},
    {"an array too large", 3000, "LINE 0,0 1,1\n\n", {{"refused", "ARRAY L\n\nR {n} {n} 2 2\n", 50}}},
    {"lines",
     2'500'000,
     "ADDLINES\nZOOM E\n:wait 100\n",
     {{"ERASE", "ERASE ALL\n\n:wait 60\n", 1000},
      {"U", "U\n:wait 60\n", 1000},
      {"they are selected", pickAll, 1500},
      {"Escape lets go of them", ":type \\e\n:wait 60\n", 1000}}},
    {"list programs",
     10'000,
     R"((repeat {n} (entmakex (list '(0 . "POINT") (cons 10 (at)))))
)",
     {{"ssname after ssdel",
       "(progn (setq s (ssget \"_X\") i 0) (repeat (/ {n} 2) (ssdel (ssname s i) s) (setq i (1+ i))) "
       "(princ))\n",
       100},
      {"append to a growing list",
       "(progn (setq all nil i 0) (repeat {n} (setq i (1+ i) all (append all (list i)))) (princ))\n", 500, 1,
       4}}},
};

// Global because the command ADDLINES calls a function without arguments. It has to be set before
// the fork, since the child works with the copy it gets then.
int size = 0;
void addThem()
{
    addLines(size);
}

std::string withSize(std::string script)
{
    constexpr std::string_view place = "{n}";
    // The search goes on where the number was put in. Digits can't contain {n}, so the loop ends:
    // "(/ {n} 2)" becomes "(/ 10000 2)".
    for (std::size_t at = 0; (at = script.find(place, at)) != std::string::npos;)
        script.replace(at, place.size(), std::to_string(size));
    return script;
}

// Runs in a program of its own.
std::vector<double> measure(const Drawing& drawing)
{
    std::filesystem::remove_all(benchFolder); // nobody is asked whether files may be replaced
    const auto host = startHost();
    commandRegistry()->addCommand(L"BENCH", L"ADDLINES", L"ADDLINES", 0, addThem);
    std::vector<double> times;
    std::size_t part = 0; // 0 makes the drawing; each act is one more
    std::clock_t start = 0;
    // With the seed set to 1 at the start of each drawing, the first rnd is 16818 / 2147483647,
    // about 0.0000078, in every try.
    std::istringstream text(withSize(std::string(atRandom) + drawing.script));
    std::optional<Script> script;
    script.emplace(*host, text, drawing.what);
    host->nextInput = [&] {
        // next() returns false when a script is used up. A loop is needed because the script that
        // follows may have nothing to feed either.
        while (!script->next()) {
            // part is already one beyond the act that has just ended. At the first pass it is 0,
            // so making the drawing isn't recorded. Unmeasured acts are, which keeps the times at
            // the same places as the acts.
            if (part)
                times.push_back(static_cast<double>(std::clock() - start) * 1000 / CLOCKS_PER_SEC /
                                drawing.acts[part - 1].times);
            if (part == drawing.acts.size())
                return Turn::End;
            // The old script was given the stream by reference, so it goes before the stream gets
            // new text.
            script.reset();
            text = std::istringstream(withSize(drawing.acts[part++].script));
            script.emplace(*host, text, drawing.what);
            // Taken last, so that preparing the script isn't counted. clock() counts the processor
            // time of the whole process, so mere waiting costs next to nothing.
            start = std::clock();
        }
        return Turn::Fed;
    };
    host->run();
    host->stop();
    return times;
}

std::vector<double> measureAside(const Drawing& drawing)
{
    // bytes looks at the same memory, so reading from the pipe fills times directly.
    std::vector<double> times(drawing.acts.size());
    const std::span<std::byte> bytes = std::as_writable_bytes(std::span(times));
    int ends[2];
    // Keeps the child from printing buffered lines a second time.
    std::fflush(stdout);
    if (pipe(ends))
        std::exit(1);
    const pid_t child = fork();
    if (child == 0) {
        std::vector<double> own = measure(drawing);
        // Both sides have to agree on the number of bytes, because the parent takes anything
        // shorter for a failure.
        own.resize(times.size());
        std::exit(write(ends[1], own.data(), bytes.size()) < 0);
    }
    // The pipe ends for the reader only when no writing end is open. With this one left open, read
    // would wait forever for a child that crashed.
    close(ends[1]);
    // One read is enough: the longest list has 9 acts, thus 72 bytes, and POSIX writes up to 512
    // to a pipe in one piece. It also waits until the child has finished measuring.
    if (read(ends[0], bytes.data(), bytes.size()) != static_cast<ssize_t>(bytes.size()))
        std::fill(times.begin(), times.end(), HUGE_VAL); // it has crashed
    close(ends[0]);
    waitpid(child, nullptr, 0);
    return times;
}

struct Times {
    std::vector<double> once, twice; // of each act

    // Infinite times make the first try win every comparison. They also count as bad: infinite by
    // infinite is no number and so isn't above the allowed growth, but once is above what is
    // wanted, so timesOf measures at least one round.
    explicit Times(const Drawing& drawing)
        : once(drawing.acts.size(), HUGE_VAL), twice(drawing.acts.size(), HUGE_VAL)
    {
    }
    double growth(std::size_t act) const
    {
        constexpr double leastSeen = 50; // what is shorter is mostly noise
        // With 20 ms once and 60 twice the growth is 60 / 50 = 1.2 and not 3.
        return twice[act] / std::max(once[act], leastSeen);
    }
    // Returns an empty text and never null, as callers look at its first character. With work 2 a
    // growth above 2.3 is too much, and with 100 wanted a time above 200 is slow. Growth goes
    // first, so an act that fails in both ways is told as growing.
    const char* complaint(const Act& act, std::size_t i) const
    {
        constexpr double mostGrowth = 1.15, // beyond that of the work
            slowMachine = 2;
        return !act.what                            ? ""
               : growth(i) > mostGrowth * act.work  ? "  grows"
               : once[i] > slowMachine * act.wanted ? "  slow"
                                                    : "";
    }
};

// Other programs disturb: what looks bad gets further tries.
Times timesOf(const Drawing& drawing)
{
    // Rounds at most, each with both sizes. A drawing without complaints needs no further one.
    constexpr int most = 5;
    Times times(drawing);
    const auto isBad = [&] {
        for (std::size_t i = 0; i < drawing.acts.size(); ++i)
            if (*times.complaint(drawing.acts[i], i))
                return true;
        return false;
    };
    for (int i = 0; i < most && isBad(); ++i)
        for (auto& [factor, least] : {std::pair(1, &times.once), std::pair(2, &times.twice)}) {
            size = drawing.size * factor;
            // The least is kept for each act by itself, so once and twice may come from different
            // rounds. A crash gives infinite times and so leaves earlier results as they are.
            std::ranges::transform(measureAside(drawing), *least, least->begin(),
                                   [](double a, double b) { return std::min(a, b); });
        }
    return times;
}

} // namespace

int main(int count, char** words)
{
    bool isBad = false;
    std::printf("%-74s %8s %8s %8s %6s\n", "milliseconds of a processor", "wanted", "once", "twice",
                "growth");
    for (const Drawing& drawing : drawings) {
        // Unlike a search anywhere in the name, this lets "plates" choose both drawings of plates,
        // but "hidden" none.
        if (count > 1 && !std::string_view(drawing.what).starts_with(words[1]))
            continue;
        const Times times = timesOf(drawing);
        for (std::size_t i = 0; i < drawing.acts.size(); ++i) {
            const Act& act = drawing.acts[i];
            // Its time was taken only to keep the places, and it has no name to print.
            if (!act.what)
                continue;
            const char* const complaint = times.complaint(act, i);
            // One complaint that lasted through all rounds is enough for exit status 1.
            isBad |= *complaint != 0;
            std::printf("%-74s %8.0f %8.1f %8.1f %6.1f%s\n",
                        (std::string(drawing.what) + ": " + act.what).c_str(), act.wanted, times.once[i],
                        times.twice[i], times.growth(i), complaint);
        }
    }
    std::filesystem::remove_all(benchFolder);
    return isBad;
}
