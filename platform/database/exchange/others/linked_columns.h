// Before paragraphs could have columns, other programs wrote a text for each column, and to the first one how
// they belong together.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "database/group_lists.h"
#include "database/ZrDbMText.h"

class ZrDbImpDatabase;

namespace zr
{

void joinLinkedColumns(ZrDbImpDatabase& drawing);

// The same the other way round, for their files.
class LinkedColumns
{
public:
    using Texts = std::vector<std::unique_ptr<ZrDbMText>>; // in no drawing

    explicit LinkedColumns(ZrDbImpDatabase& drawing);

    const Texts* of(const ZrDbEntity& text) const; // null: it has one column
    std::uint64_t handleCount() const { return m_handleCount; }
    // The first one's extended data, which name the others by their handles.
    static ValueList dataOf(const ZrDbMText& text, const Texts& texts, const ZrString& program,
                            std::uint64_t firstHandle);

private:
    std::unordered_map<const ZrDbStub*, Texts> m_texts;
    std::uint64_t m_handleCount = 0;
};

} // namespace zr
