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
        bool isResized =
            false; // the label lies in a symbol that is scaled or turned, and tells another value
        bool isField = false;
    };
    std::vector<Text> texts;
    ZrDbObjectId id, space; // the model or a sheet
    ZrDbObjectId shown;     // the block
    ZrGeMatrix3d toSpace;   // of what it holds
    bool isHidden = false;  // nothing of it is seen now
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

    // How the numbers of a column are written, before any of its rows is: "2.000" may be 2.
    void readStyles(const ExtractedReference& reference);
    enum class Layout { Columns, Delimited };
    // Empty: the reference has none of the texts. `row` counts them for remarks.
    ZrString write(const ExtractedReference& reference, Layout layout, int row);
    void tellRemarks() const;               // once for all rows
    std::set<ZrString> unknownTags() const; // that none of the references read has

private:
    struct Field {
        ZrString name;
        bool isText = false;
        int width = 0, decimals = 0;
        ZrString unit = {}; // of the values so far
        int style = 0;      // NumberStyle
        bool isMet = false; // a symbol has such a text
    };
    bool addField(const ZrString& line);
    bool hasField(const ZrString& name) const;
    ZrString numberIn(const Field& field, double number, Layout layout, int row);

    struct Remark {
        int count = 0, firstRow = 0;
        void add(int row) { firstRow = count++ ? firstRow : row; }
    };

    std::vector<Field> m_fields;
    Remark m_cut, m_narrow, m_noNumbers, m_resized, m_sharedTags;
    wchar_t m_quote = L'\'', m_delimiter = L',';
};
