// A million lines: selected by a window, moved, copied, erased and brought back, typed as users do.
#include "million_lines.h"
#include "start_host.h"
#include "stopwatch.h"

#include "registry/command_registry.h"
#include "selection/ZrQueryEntity.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>

namespace
{

void searchByPlace()
{
    ZrQueryEntity query;
    int found = 0;
    report("a small window", [&] {
        found = query.DoWindow({5, 5}, {5.5, 5.5}, 2, RejectBit::ForEditing).count();
    });
    std::printf("%60d lines\n", found);
    report("a window around ten thousand", [&] {
        found = query.DoWindow({5, 5}, {6.05, 6.05}, 2, RejectBit::ForEditing).count();
    });
    std::printf("%60d lines\n", found);
    report("a click", [&] { found = query.DoPick({5, 5, 0}, 2, RejectBit::ForEditing).count(); });
    report("what stands out under the pointer", [&] {
        found =
            query.DoPick({5, 5, 0}, QueryFlag::TopLevel | QueryFlag::InSpace, RejectBit::OtherSpace).count();
        found +=
            static_cast<int>(query.DoOffers({5, 5, 0}, QueryFlag::TopLevel, RejectBit::OtherSpace).size());
    });
    report("a window around all", [&] {
        found = query.DoWindow({-1, -1}, {14, 14}, 2, RejectBit::ForEditing).count();
    });
    std::printf("%60d lines\n", found);
}

} // namespace

// Queues all commands first and runs them in host->run(). Several depend on the state left by the
// one before: each U takes back the command above it, and the last two need the group.
int main(int count, char** words)
{
    const auto host = startHost();
    auto* const commands = commandRegistry();
    commands->addCommand(L"BENCH", L"ADDLINES", L"ADDLINES", 0, addMillionLines);
    commands->addCommand(L"BENCH", L"SEARCHBYPLACE", L"SEARCHBYPLACE", 0, searchByPlace);

    Stopwatch watch;
    // With words only those commands run that begin with one of them.
    const auto isMeant = [=](const char* what) {
        // Skips the program's name. The label of an undo starts like that of its command, so the
        // word COPY picks both.
        return count == 1 || std::any_of(words + 1, words + count, [=](const char* word) {
                   return !std::strncmp(what, word, std::strlen(word));
               });
    };
    // With always set, a step runs whatever words are given; the lines themselves need this.
    const auto typed = [&](const char* what, const wchar_t* keys, bool always = false) {
        if (!always && !isMeant(what))
            return;
        host->driver().then([&] { watch.start(); });
        host->driver().type(keys);
        // The watch is used by reference and lives until the run ends, but the label is copied.
        host->driver().then([&, what] { watch.taken().print(what); });
    };
    typed("a million lines into the drawing", L"ADDLINES\n", true);
    typed("searches by place", L"SEARCHBYPLACE\n");
    // The point lies just outside the lines, which reach no further than -0.05.
    typed("BOUNDARY beside all lines", L"BOUNDARY -0.4,-0.4 \n");
    // A space ends an answer just as a line break does: the one after ALL enters it, the break
    // closes the selection, and the last space enters the second point.
    typed("MOVE ALL", L"MOVE ALL \n0,0 0.5,0.5 ");
    typed("MOVE undone", L"U\n");
    typed("COPY ALL", L"COPY ALL \n0,0 0.5,0.5 \n");
    typed("COPY undone", L"U\n");
    typed("ERASE ALL", L"ERASE ALL \n");
    typed("ERASE ALL undone", L"U\n");
    typed("ERASE ALL and OOPS", L"ERASE ALL \nOOPS\n");
    typed("ERASE of a window around all", L"ERASE W -1,-1 14,14 \n");
    typed("ERASE undone", L"U\n");
    typed("GROUP ALL", L"GROUP ALL \n");
    typed("-GROUP, some leave", L"-GROUP\nR\n*1\nW 5,5 5.5,5.5 \n");
    typed("ERASE of the group", L"ERASE W 1,1 1.5,1.5 \n");
    host->run();
    host->stop();
}
