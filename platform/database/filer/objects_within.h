// Objects that others keep within their own data, as they were when that was written.
#pragma once

#include <memory>

class ZrDbDwgFiler;
class ZrDbEntity;

namespace zr
{
void writeWithin(ZrDbDwgFiler& filer, const ZrDbEntity& entity);
std::shared_ptr<const ZrDbEntity>
readWithin(ZrDbDwgFiler& filer); // null: its module is missing, or it is damaged
} // namespace zr
