// Exchange files of this program and of others, as tests write, read and compare them.
#pragma once

#include <fstream>
#include <functional>
#include <memory>
#include <ranges>
#include <string>

#include "database/exchange_files.h"
#include "database/file/object_filer.h"
#include "database/header_methods.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "drawing.h"
#include "support/temporary_folder.h"
#include "through_files.h"

// Gives tests the round trip of an exchange file: its text is written into a temporary folder,
// read into a drawing, changed and written again. Text goes in through groups(), which turns "8
// 0|62 1" into lines of code and value, and comes out through pairsIn(), so both sides are
// compared in one notation. read() keeps its status in lastStatus and its account in report, for
// checks and for the messages of failed ones.
class ExchangeFiles : public Drawing
{
protected:
    ZrString pathOf(const std::string& name) const { return zr::fromUtf8(folder.path() + "/" + name); }

    std::unique_ptr<ZrDbDatabase> read(const std::string& name)
    {
        std::unique_ptr<ZrDbDatabase> drawing;
        const Zorv::ErrorStatus status = zrdbReadExchangeFile(drawing, pathOf(name), &report);
        EXPECT_EQ(status == Zorv::eOk, drawing != nullptr);
        lastStatus = status;
        return drawing;
    }

    template <class Record>
    ZrDbObjectId addRecord(const wchar_t* name, const std::function<void(Record&)>& fill = {})
    {
        auto* const record = new Record;
        record->setName(name);
        // Runs before the record joins its table, so fill() gets a named record that is in no
        // drawing yet.
        if (fill)
            fill(*record);
        for (const SymbolKind kind :
             {SymbolKind::Layer, SymbolKind::TextStyle, SymbolKind::Linetype, SymbolKind::View,
              SymbolKind::Ucs, SymbolKind::Block, SymbolKind::Viewport}) {
            const ZrDbObjectPointer<ZrDbSymbolTable> table(database.tableId(kind), ZrDb::kForWrite);
            if (table->recordClass() == Record::desc())
                table->add(record);
        }
        record->close();
        return record->objectId();
    }

    ZrDbObjectId post(ZrDbEntity* entity)
    {
        ZrDbObjectId id;
        EXPECT_EQ(zrdbPostToDb(entity, &database, true, &id), Zorv::eOk);
        return id;
    }

    void addOneOfEachClass();
    void comesFromOthers(); // from a program that writes "XyDbLine"
    void addWaysToShow(ZrDbObjectId first, ZrDbObjectId reference);

    // A variable as bytes, with handles in place of ids.
    static std::string textOf(const ZrHdrMethod& variable, ZrDbDatabase& drawing)
    {
        zr::ObjectFiler filer(*drawing.imp());
        filer.beginWriting();
        zr::writeValue(filer, variable.get(drawing.imp()->header()));
        // The length is given, as the bytes may hold zeros, at which a plain C string would end.
        return {reinterpret_cast<const char*>(filer.data()), filer.size()};
    }

    const TemporaryFolder folder;
    ZrDbExchangeReport report;
    Zorv::ErrorStatus lastStatus = Zorv::eOk;
};

// Pairs of a code and a value, separated by "|".
inline std::string groups(std::string_view pairs)
{
    std::string lines;
    // A "|" at the very end leaves an empty last pair and so two blank lines; whole files
    // therefore end in "0 EOF" without one.
    for (const auto& pair : std::views::split(pairs, '|')) {
        const std::string_view text(pair.begin(), pair.end());
        const std::size_t blank = text.find(' ');
        lines += std::string(text.substr(0, blank)) + "\n" + std::string(text.substr(blank + 1)) + "\n";
    }
    return lines;
}

// As groups() takes them.
inline std::string pairsIn(const std::string& path)
{
    std::ifstream file(path);
    std::string pairs, code, value;
    // Takes the padding from the code, "  8" becoming "8", but leaves the value as it is. A code
    // of blanks alone would make substr() throw.
    while (std::getline(file, code) && std::getline(file, value))
        pairs += code.substr(code.find_first_not_of(' ')) + " " + value + "|";
    return pairs;
}

// The caller owns the note until it is posted.
inline ZrDbMLeader* noteWithLeader()
{
    ZrDbMText text;
    text.setLocation({20, 16, 0});
    text.setContents(L"Oak");
    auto* const made = new ZrDbMLeader;
    made->setMText(text);
    made->setLeaders({{{17, 15, 0}, {1, 0, 0}, {{{1, 1, 0}}}}});
    return made;
}
