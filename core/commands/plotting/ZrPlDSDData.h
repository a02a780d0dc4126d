// A list of sheets that are published together, and the file that keeps it.
#pragma once

#include <vector>

#include "plotting/ZrPlDSDEntry.h"
#include "plotting/ZrPlPrecisionEntry.h"

class ZrPlDSDData : public ZrPlObject
{
    ZR_RX_MEMBERS(ZrPlDSDData)

public:
    // What comes out: each sheet on the device of its page setup, a PDF file for each, or one with all of
    // them. The others are made elsewhere.
    enum SheetType : int { kOwnDevices = 2, kSinglePdf = 5, kMultiPdf = 6 };

    ZrPlDSDData() = default;
    ZrPlDSDData(const ZrPlDSDData& other) : ZrPlObject(), m(other.m) {}
    ZrPlDSDData& operator=(const ZrPlDSDData& other)
    {
        m = other.m;
        return *this;
    }

#define ZR_FIELD(type, getter, setter, initial, section, key)                                                \
    const type& getter() const                                                                               \
    {                                                                                                        \
        return m.getter;                                                                                     \
    }                                                                                                        \
    void setter(const type& value)                                                                           \
    {                                                                                                        \
        m.getter = value;                                                                                    \
    }
#include "plotting/dsd_data_fields.inc"
#undef ZR_FIELD

    int numberOfDSDEntries() const
    {
        return static_cast<int>(m.sheets.size());
    }
    ZrPlDSDEntry& DSDEntryAt(int index)
    {
        return m.sheets[static_cast<std::size_t>(index)];
    }
    const std::vector<ZrPlDSDEntry>& sheets() const
    {
        return m.sheets;
    }
    void setSheets(std::vector<ZrPlDSDEntry> sheets)
    {
        m.sheets = std::move(sheets);
    }

    const std::vector<ZrPlPrecisionEntry>& precisionEntries() const
    {
        return m.precisions;
    }
    void setPrecisionEntries(std::vector<ZrPlPrecisionEntry> entries)
    {
        m.precisions = std::move(entries);
    }
    bool isValidCurrentPrecision() const; // one of the entries, or one that publishing knows by itself

    // Lists of plots that older programs wrote (.bp3) can be read, too.
    // False: there is no such file, it isn't one, or a later program wrote it. Sheets that name no drawing or
    // no layout are left out. What it doesn't know goes back into the file.
    bool readDSD(const wchar_t* named);
    const std::vector<ZrString>& leftOut() const // their titles
    {
        return m.leftOut;
    }
    bool writeDSD(const wchar_t* path) const; // other sections of the file stay

private:
    bool readBP3(const wchar_t* path);

    struct Line {
        ZrString section, text;
    };
    struct Data {
#define ZR_FIELD(type, getter, setter, initial, section, key) type getter = initial;
#include "plotting/dsd_data_fields.inc"
#undef ZR_FIELD
        std::vector<ZrPlDSDEntry> sheets;
        std::vector<ZrPlPrecisionEntry> precisions;
        std::vector<Line> unknown;
        std::vector<ZrString> leftOut;
    };
    Data m;
};
