// Objects that are undone or purged aren't there for anybody, though their stubs stay. Who has counted those
// that are needn't look again until this number changes.
#pragma once

namespace zr
{
unsigned presenceChanges();
void notePresenceChange(); // any thread

// The same of who has found where blocks stand.
unsigned referenceChanges();
void noteReferenceChange(); // any thread
} // namespace zr
