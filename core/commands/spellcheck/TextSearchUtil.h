// Texts as something that can be edited, whatever shows them, and back.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbTable.h"

struct SearchedText {
    ZrDbObjectId object; // a text, paragraphs, a dimension, a note with leaders or a table
    std::optional<ZrCell> cell{};
    int content = 0;           // of the cell
    ZrDbObjectId definition{}; // of an attribute of the block there
};

class TextSearchUtil
{
public:
    // Of a table all cells, of a reference all attributes, else its own.
    static void appendTextsOf(ZrDbObjectId object, std::vector<SearchedText>& texts);
    // In no drawing. Null: it is gone, or a cell whose field has written it.
    static std::unique_ptr<ZrDbEntity> copyOf(const SearchedText& text);
    static ZrString contentsOf(const ZrDbEntity& copy);
    static void write(const SearchedText& text, const ZrString& contents);

private:
    static std::unique_ptr<ZrDbEntity> mtextFromTableCell(const ZrDbTable& table, const SearchedText& text);
    static void mtextToTableCell(ZrDbTable& table, const SearchedText& text, const ZrString& contents);
};
