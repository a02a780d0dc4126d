// For whoever shows objects of the current drawing, such as the entries of a dictionary: names them, and
// hears in one go which have changed, at a moment when no command runs. After a switch to another drawing it
// is asked again.
#pragma once

#include <memory>

#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrImpESWObjectReactor;

class ZrESWObjectReactor
{
public:
    enum Notice : int { WhenCalm = 0, AtOnceWhenErased = 2, AtOnce = 4 };

    explicit ZrESWObjectReactor(int notice = WhenCalm);
    virtual ~ZrESWObjectReactor();
    ZrESWObjectReactor(const ZrESWObjectReactor&) = delete;
    ZrESWObjectReactor& operator=(const ZrESWObjectReactor&) = delete;

    virtual void init(); // begins
    virtual Zorv::ErrorStatus getObjectIds(ZrArray<ZrDbObjectId>& ids, ZrDbDatabase* database) = 0;
    virtual void objectsChanged(const ZrArray<ZrDbObjectId>& ids) = 0; // null for one that is gone
    virtual Zorv::ErrorStatus setEnabled(bool enabled);

    bool enabled() const;
    bool isDirty() const; // something has changed that nobody was told yet
    Zorv::ErrorStatus setDirty(bool dirty);

private:
    std::unique_ptr<ZrImpESWObjectReactor> m_imp;
};

// A dictionary and all its entries.
class ZrESWDictionaryReactor : public ZrESWObjectReactor
{
public:
    using ZrESWObjectReactor::ZrESWObjectReactor;
    // eNoDatabase; eNullId: that drawing has no such dictionary.
    Zorv::ErrorStatus getObjectIds(ZrArray<ZrDbObjectId>& ids, ZrDbDatabase* database) override;
    virtual ZrDbObjectId dictionaryId(ZrDbDatabase* database) = 0;
};
