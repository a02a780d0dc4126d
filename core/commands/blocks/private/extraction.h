// Texts of references as the rows of a table: what is extracted, and how a template lays it out.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "runtime/ZrString.h"

// One reference, as it is seen from the space that it lies in, through all blocks around it.
struct ExtractedReference {
    int level = 1;  // how deep it is nested
    int number = 0; // places of a grid share one
    ZrString block, layer, handle;
    ZrGePoint3d point;
    ZrGeScale3d scale{1, 1, 1};
    double orientation = 0; // degrees
    ZrGeVector3d extrusion{0, 0, 1};
    struct Text {
        ZrString tag, value;
    };
    std::vector<Text> texts;
    ZrDbObjectId id;
};

// Those with texts among the entities and in their blocks. `take` answers whether it goes on. What comes back
// are the names of referenced drawings that aren't loaded: theirs are missing.
std::set<ZrString> extractReferences(const ZrDbObjectIdArray& entities,
                                     const std::function<bool(const ExtractedReference&)>& take);

class ExtractionTemplate
{
public:
    // Nothing: the user was told what is wrong.
    static std::optional<ExtractionTemplate> read(const ZrString& text);

    enum class Layout { Columns, Delimited };
    // Empty: the reference has none of the texts. `row` counts them for remarks.
    ZrString write(const ExtractedReference& reference, Layout layout, int row);
    void tellLosses() const; // once for all rows

private:
    struct Field {
        ZrString name;
        bool isText = false;
        int width = 0, decimals = 0;
    };
    bool addField(const ZrString& line);
    bool hasField(const ZrString& name) const;
    struct Loss {
        int count = 0, row = 0; // the first
        ZrString tag;
        void add(const ZrString& of, int in)
        {
            if (count++ == 0) {
                tag = of;
                row = in;
            }
        }
    };

    std::vector<Field> m_fields;
    Loss m_cut, m_noNumbers;
    wchar_t m_quote = L'\'', m_delimiter = L',';
};
