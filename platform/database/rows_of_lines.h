// Looks at many lines side by side, without opening them, and without building those that still lie in the
// drawing's file.
#pragma once

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

class ZrDbLine;
struct ZrDbStub;

namespace zr
{

// Where the rows begin that one worker each reads, and where the last one ends: with `most` entities or a few
// more.
std::vector<std::size_t> rowsOf(std::span<ZrDbStub* const> entities, std::size_t most);

// Shows the lines of a row, by number: for any thread, while nobody changes the drawing. One that comes from
// the file knows no id, and is gone when `see` returns. Left out are lines that have to be opened: somebody
// changes them now, or the file is damaged there, or others lie among them, for which all are built.
void readRow(std::span<ZrDbStub* const> row, const std::function<void(std::size_t, const ZrDbLine&)>& see);

} // namespace zr
