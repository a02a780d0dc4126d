// A million lines saved and opened again: time to a drawing that can be used, and until each object is built.
// Then the same in exchange files, beside another program that reads and writes them, if it is installed.
#include <cstdlib>
#include <filesystem>

#include "database/drawing_files.h"
#include "database/exchange_files.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDwgFileHandle.h"
#include "stopwatch.h"

// Builds a drawing of a million lines, saves it, opens it into a second database, saves that
// unchanged and then builds its objects one by one. The second database is afterwards written to
// and read from exchange files, in both forms. The steps share files in the working directory
// under fixed names, so each needs the one before it, and the files are removed at the end.
static constexpr int count = 1'000'000;
static const wchar_t* const path = L"million.dwg";

static void save(ZrDbDatabase& drawing)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
    // Stops at the first failure. It is only printed, so a time is still reported for a save that
    // failed.
    if (!file || zrdbSaveAsDwg(&drawing, *file) != Zorv::eOk || file->close() != Zorv::eOk)
        std::printf("not saved\n");
}

static void exchange(ZrDbDatabase& drawing)
{
    std::unique_ptr<ZrDbDatabase> read;
    // Binary goes first: both forms use the same name, and the text file must be the one left for
    // the programs below.
    for (const bool binary : {true, false}) {
        report(
            binary ? "write it as a binary exchange file" : "write it as a text exchange file",
            [&] { zrdbWriteExchangeFile(&drawing, L"million.dxf", {.binary = binary}); }, 1);
        report(
            "read that", [&] { zrdbReadExchangeFile(read, L"million.dxf"); }, 1);
    }
    // A zero result means that the shell found and ran the program; otherwise both comparisons are
    // left out.
    if (std::system("ogrinfo --version > /dev/null 2>&1") == 0) {
        report(
            "ogrinfo reads the text file",
            [] { return std::system("ogrinfo -so -al million.dxf > /dev/null"); }, 1);
        report(
            "ogr2ogr reads and writes it",
            [] { return std::system("ogr2ogr -f DXF other.dxf million.dxf > /dev/null"); }, 1);
    }
    std::filesystem::remove("million.dxf");
    // Removing a file that doesn't exist is no error, which covers the case where ogr2ogr never
    // ran.
    std::filesystem::remove("other.dxf");
}

int main()
{
    {
        // The enclosing block frees this drawing before the file is opened again.
        ZrDbDatabase drawing(true, true);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(drawing.modelSpaceId(), ZrDb::kForWrite);
        unsigned random = 1;
        // Unsigned overflow wraps at 2^32, and the division brings the result into 0 to below
        // 1000: the first value is 1015568748 / 4294967296 * 1000 = 236.46.
        const auto next = [&] { return (random = random * 1664525 + 1013904223) / 4294967296.0 * 1000; };
        for (int i = 0; i < count; ++i) {
            auto* const line = new ZrDbLine({next(), next(), 0}, {next(), next(), 0});
            if (space->appendZrDbEntity(line) != Zorv::eOk)
                std::abort();
            line->close();
        }
        report("save a million lines", [&] { save(drawing); });
    }
    std::printf("%-60s %9.1f MB\n", "the file",
                static_cast<double>(std::filesystem::file_size("million.dwg")) / 1e6);

    std::unique_ptr<ZrDbDatabase> drawing;
    report("open it", [&] {
        // Frees the drawing of an earlier round first, so that two never stand in memory together.
        drawing.reset();
        drawing = std::make_unique<ZrDbDatabase>(false, true);
        if (drawing->readDwgFile(path) != Zorv::eOk)
            std::printf("not opened\n");
        drawing->closeInput(true);
    });
    // Comes before the lines are built; after the next step it would measure something else.
    report("save it again, unchanged", [&] { save(*drawing); });
    report(
        "build each line",
        [&] {
            for (ZrDbStub* stub = zrdbSpaceOf(drawing->modelSpaceId())->first(); stub;
                 stub = ZrDbSpace::next(stub))
                stub->slowObject();
        },
        1);
    exchange(*drawing);
    std::filesystem::remove("million.dwg");
}
