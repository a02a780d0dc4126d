// The draw order of a block where it differs from the order of creation. Entities are drawn by ascending key;
// the key of one that isn't listed is its handle. Of several with the same key those that are listed lie
// above, the newest highest.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "database/ZrDbObject.h"

class ZrDbSortentsTable : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbSortentsTable)

public:
    ZrDbSortentsTable();

    ZrDbObjectId blockId() const;
    Zorv::ErrorStatus setBlockId(ZrDbObjectId block);

    std::uint64_t getSortHandle(ZrDbObjectId entity) const;
    const std::unordered_map<const ZrDbStub*, std::uint64_t>& listedKeys() const;
    void sort(std::vector<ZrDbStub*>& entities) const;              // the lowest first
    void sortButAttributes(std::vector<ZrDbStub*>& entities) const; // which stay as they are asked for
    static void takeOrderOf(const std::vector<ZrDbStub*>& sorted,
                            std::vector<ZrDbStub*>& entities);        // so, too
    Zorv::ErrorStatus sortAs(ZrDbObjectId entity, std::uint64_t key); // its own handle: as if not listed
    Zorv::ErrorStatus swapOrder(ZrDbObjectId first, ZrDbObjectId second);
    Zorv::ErrorStatus remove(ZrDbObjectId entity);

    // For a new one: entities still lie over each other as they stand in their block. In files of others that
    // may be another order than that of their handles.
    void keepOrderOfBlock();

    // What is moved keeps its order among itself.
    Zorv::ErrorStatus moveToTop(const ZrDbObjectIdArray& entities);
    Zorv::ErrorStatus moveToBottom(const ZrDbObjectIdArray& entities);
    Zorv::ErrorStatus moveAbove(const ZrDbObjectIdArray& entities, ZrDbObjectId target);
    Zorv::ErrorStatus moveBelow(const ZrDbObjectIdArray& entities, ZrDbObjectId target);

    // What comes in the place of objects lies where these lay, in the given order.
    struct PartsOf {
        ZrDbObjectId whole;
        ZrDbObjectIdArray parts; // the lowest first
    };
    Zorv::ErrorStatus layInPlace(const std::vector<PartsOf>& all);

    // The lowest first. The relative calls sort the given entities, or make the given order theirs.
    Zorv::ErrorStatus getFullDrawOrder(ZrDbObjectIdArray& entities, int mask = 0) const;
    Zorv::ErrorStatus getRelativeDrawOrder(ZrDbObjectIdArray& entities) const;
    Zorv::ErrorStatus setRelativeDrawOrder(const ZrDbObjectIdArray& entities);

    // For the display: which lie elsewhere than they did when it asked last.
    struct Moved {
        ZrDbObjectIdArray entities;
        bool haveOthersNewKeys = false; // though these lie over each other as before
    };
    Moved takeMoved();

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

private:
    enum class Place { Above, Below };
    void shareKeys(const ZrDbObjectIdArray& entities);
    Zorv::ErrorStatus move(const ZrDbObjectIdArray& entities, Place place, ZrDbObjectId target);
    bool areNewest(const ZrDbObjectIdArray& entities) const;
    void lay(const ZrDbObjectIdArray& entities, std::uint64_t key);
    void giveNewKeys(const std::vector<ZrDbObjectId>& order);
    void layInNewPlaces(const std::vector<PartsOf>& lowestFirst);
};
