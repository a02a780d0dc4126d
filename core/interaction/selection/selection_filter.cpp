// Reading the filters of programs.
#include "selection/selection_filter.h"

#include <cwchar>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_lists.h"
#include "database/meant_names.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocManager.h"
#include "selection/private/comparisons.h"

namespace
{

using Condition = SelectionFilter::Condition;
using Error = SelectionFilter::Error;

// Compared exactly as written. readTest() compares the codes by size, so their numeric order
// matters.
constexpr struct {
    const wchar_t* text;
    int code;
} comparisonWords[] = {
    {L"*", Comparison::Any},          {L"=", Comparison::Equal},      {L"!=", Comparison::NotEqual},
    {L"/=", Comparison::NotEqual},    {L"<>", Comparison::NotEqual},  {L"<", Comparison::Less},
    {L"<=", Comparison::LessOrEqual}, {L">", Comparison::Greater},    {L">=", Comparison::GreaterOrEqual},
    {L"&", Comparison::SharesBits},   {L"&=", Comparison::HasAllBits}};

// Matched without regard to case, so "<and" opens a group too. FilterReader::close() checks the
// number of operands.
constexpr struct {
    const wchar_t *opens, *closes;
    Condition::Kind kind;
    std::size_t operands; // 0: one or more
} joints[] = {{L"<AND", L"AND>", Condition::And, 0},
              {L"<OR", L"OR>", Condition::Or, 0},
              {L"<XOR", L"XOR>", Condition::Xor, 2},
              {L"<NOT", L"NOT>", Condition::Not, 1}};

// One comparison, or up to three for the coordinates of a point; a missing one passes anything. −1: none.
int readComparisons(const ZrString& text)
{
    // Each comparison takes four bits, the first one the lowest: for ">,<" the code of ">" lies in
    // bits 0 to 3 and that of "<" in bits 4 to 7. An empty text fails, but an empty word after the
    // first just ends the list. Words after the third aren't looked at.
    constexpr int most = 3, bitsOfEach = 4;
    int comparisons = 0, position = 0;
    for (int i = 0; i < most && position >= 0; ++i) {
        const ZrString word = text.tokenize(L",", position);
        if (word.empty() && i > 0)
            break;
        const auto* const row =
            std::ranges::find_if(comparisonWords, [&](const auto& each) { return word == each.text; });
        if (row == std::end(comparisonWords))
            return -1;
        comparisons |= row->code << (bitsOfEach * i);
    }
    return comparisons;
}

struct NamedRecord {
    int code;
    SymbolKind kind;
};
constexpr NamedRecord namedRecords[] = {{2, SymbolKind::Block},    {3, SymbolKind::DimStyle},
                                        {6, SymbolKind::Linetype}, {7, SymbolKind::TextStyle},
                                        {8, SymbolKind::Layer},    {1001, SymbolKind::Application}};

// A name of something in the drawing means that alone; other texts are patterns.
ZrString meantBy(int code, const ZrString& text)
{
    constexpr int layout = 410;
    // Without a drawing there are no names to look up, and the text stays a plain pattern.
    if (!curDwg)
        return text;
    if (code == layout)
        return meantPatterns(text, namedIn(curDwg->layoutDictionaryId()));
    const auto* const record = std::ranges::find(namedRecords, code, &NamedRecord::code);
    return record == std::end(namedRecords) ? text
                                            : meantPatterns(text, namedIn(curDwg->tableId(record->kind)));
}

// Builds the tree of conditions in one pass, with a stack of those still open. Tests and new
// groups go into the innermost one. The filter's own condition lies at the bottom and is never
// popped, so the stack is never empty.
class FilterReader
{
public:
    explicit FilterReader(Condition& all) : m_open{{&all, false}} {}

    Error read(const resbuf* list)
    {
        Error error = Error::None;
        for (; list && error == Error::None; list = list->next)
            error = readItem(*list);
        closeExtendedData();
        // The first error wins. A list that ends inside a group, or after a comparison without its
        // value, is unbalanced.
        return error != Error::None                      ? error
               : m_open.size() > 1 || m_comparisons >= 0 ? Error::Unbalanced
                                                         : Error::None;
    }

private:
    struct Open {
        // Points into the operands of the condition below it on the stack. That stays valid
        // because operands are added to the innermost condition alone, so the vector that holds
        // this one can't grow while it is open.
        Condition* condition;
        bool isExtendedData; // opened by −3, closed by the next group that is none
    };
    static constexpr std::size_t deepest = 11; // with the one for all

    Condition& innermost() { return *m_open.back().condition; }

    Error readItem(const resbuf& item)
    {
        constexpr int operation = -4, extendedData = -3, handle = 5, firstExtended = 1000;
        // Codes from 1000 on stay inside the group that −3 opened; a lower one ends it, even an
        // operator or another −3. In −3, 1001, 1000, 8 the last item is a condition outside again.
        if (item.restype < firstExtended)
            closeExtendedData();
        if (item.restype == operation)
            return readOperator(item.value.stringValue ? item.value.stringValue : L"");
        if (item.restype == extendedData)
            return open(Condition::And, true);
        if (item.restype < 0 || item.restype == handle)
            return Error::BadGroup;
        return readTest(item);
    }

    Error open(Condition::Kind kind, bool isExtendedData)
    {
        // Groups of extended data count as a level too. With the bottom one included, ten can be
        // nested.
        if (m_open.size() == deepest)
            return Error::TooDeep;
        Condition& opened = innermost().operands.emplace_back();
        opened.kind = kind;
        m_open.push_back({&opened, isExtendedData});
        return Error::None;
    }

    void closeExtendedData()
    {
        if (m_open.back().isExtendedData)
            m_open.pop_back();
    }

    Error readOperator(const ZrString& text)
    {
        // A comparison is still waiting for its value, so no other operator may come, not even a
        // closing word.
        if (m_comparisons >= 0)
            return Error::OperandMissing;
        for (const auto& joint : joints) {
            if (!wcscasecmp(text.c_str(), joint.opens))
                return open(joint.kind, false);
            if (!wcscasecmp(text.c_str(), joint.closes))
                return close(joint.kind, joint.operands);
        }
        // What is no joint must be a comparison. A failed reading gives −1, the same as none
        // waiting.
        m_comparisons = readComparisons(text);
        return m_comparisons < 0 ? Error::NoSuchOperator : Error::None;
    }

    Error close(Condition::Kind kind, std::size_t operands)
    {
        // The bottom condition has no closing word, and a group without operands can't be closed
        // either.
        if (m_open.size() == 1 || innermost().operands.empty())
            return Error::NothingToClose;
        if (innermost().kind != kind)
            return Error::WrongClose;
        // "<XOR" with three conditions fails here, as does "<NOT" with two.
        if (operands && innermost().operands.size() != operands)
            return Error::WrongCount;
        m_open.pop_back();
        return Error::None;
    }

    Error readTest(const resbuf& item)
    {
        constexpr int equalPoints = 0x111;
        const bool isCompared = m_comparisons >= 0;
        // Taking the comparison resets it, so the value after this one is tested for equality
        // again.
        const int comparisons = isCompared ? std::exchange(m_comparisons, -1) : equalPoints;
        Condition test;
        test.kind = Condition::Test;
        test.code = item.restype;
        test.comparisons = comparisons;
        // Plain equality stands in for the default here, since 0x111 is 273 and would exceed the
        // limits below.
        const int first = isCompared ? comparisons : int(Comparison::Equal);
        switch (zrutValueKind(item.restype)) {
        case ValueKind::Text:
            // Texts are matched as names or patterns, so a comparison before one is an error, even
            // "=".
            if (isCompared)
                return Error::TextIsCompared;
            test.text = meantBy(item.restype, item.value.stringValue ? item.value.stringValue : L"");
            break;
        case ValueKind::Point:
            if (isDirection(item.restype) && first > Comparison::NotEqual)
                return Error::VectorIsCompared;
            test.value = item.value;
            break;
        case ValueKind::Real:
            if (first > Comparison::GreaterOrEqual)
                return Error::RealHasBits;
            test.value = item.value;
            break;
        case ValueKind::Bytes: break; // its bytes are the list's
        default: test.value = item.value;
        }
        // Added after all the checks, so a refused value leaves no half-filled test behind.
        innermost().operands.push_back(std::move(test));
        return Error::None;
    }

    std::vector<Open> m_open;
    int m_comparisons = -1; // for the next value; −1: none was given
};

// Held once per document, as a part of its globals. The filter isn't owned and must outlive the
// ActiveSelectionFilter that set it.
struct CurrentFilter {
    const SelectionFilter* filter = nullptr;
};

} // namespace

SelectionFilter::Error SelectionFilter::read(const resbuf* list)
{
    // Drops the conditions of an earlier list. After an error those read so far remain, so the
    // caller must heed the result before using the filter.
    m_all = {};
    return FilterReader(m_all).read(list);
}

// ActiveSelectionFilter

ActiveSelectionFilter::ActiveSelectionFilter(const SelectionFilter* filter) : m_document(GetDocGlobals())
{
    if (!m_document)
        return;
    // The destructor must not touch the globals of a document that has been closed meanwhile.
    m_watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    // Searches can nest: the inner filter replaces the outer one and puts it back at its end. They
    // must therefore end in reverse order.
    m_before = std::exchange(m_document->part<CurrentFilter>().filter, filter);
}

ActiveSelectionFilter::~ActiveSelectionFilter()
{
    if (m_document && !m_watcher.isDestroyed())
        m_document->part<CurrentFilter>().filter = m_before;
}

const SelectionFilter* ActiveSelectionFilter::current()
{
    // Null without a document as well as without a filter.
    return GetDocGlobals() ? GetDocGlobals()->part<CurrentFilter>().filter : nullptr;
}
