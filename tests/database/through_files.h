// A drawing as it comes back from an exchange file and from a drawing file.
#pragma once

#include <filesystem>

#include "database/drawing_files.h"
#include "database/exchange_files.h"
#include "drawing.h"

// Writes the drawing to both kinds of file and reads each into a database of its own; the one from
// the exchange file comes first, the one from the drawing file second.
inline std::vector<std::unique_ptr<ZrDbDatabase>> throughFiles(ZrDbDatabase& drawing)
{
    std::string folder = "/tmp/drawingXXXXXX";
    EXPECT_TRUE(mkdtemp(folder.data()));
    const ZrString path = zr::fromUtf8(folder + "/a");
    std::vector<std::unique_ptr<ZrDbDatabase>> read(1);
    EXPECT_EQ(zrdbWriteExchangeFile(&drawing, path + L".dxf"), Zorv::eOk);
    EXPECT_EQ(zrdbReadExchangeFile(read.front(), path + L".dxf"), Zorv::eOk);

    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = DwgFileInt::openForWrite(path + L".dwg", zrdbCurrentDwgVersion, status);
    EXPECT_EQ(zrdbSaveAsDwg(&drawing, *file), Zorv::eOk);
    EXPECT_EQ(file->close(), Zorv::eOk);
    read.push_back(std::make_unique<ZrDbDatabase>(false, true));
    EXPECT_EQ(read.back()->readDwgFile(path + L".dwg"), Zorv::eOk);
    // Both databases must be done with their files before the folder is removed, as the caller
    // goes on using them afterwards.
    for (const auto& each : read)
        each->closeInput(true);
    std::filesystem::remove_all(folder);
    return read;
}
