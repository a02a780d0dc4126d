// What annotations can't follow any more, as it is told to the user.
#pragma once

#include <map>
#include <set>

#include "database/ZrDbDimAssoc.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

// Dimensions that have lost what they measured, and texts what they told of.
struct AnnotationLosses {
    int texts = 0, tables = 0, ofPieces = 0, ofOpen = 0, freeEnds = 0, narrower = 0, aslant = 0, unseen = 0;
    std::map<ZrDbObjectId, bool> isPartly = {}; // ties: one end still measures something
    std::set<ZrDbObjectId> incomplete = {};     // ties, and surfaces

    void add(const ZrDbDimAssoc& ties, const std::set<ZrDbObjectId>& changed, int lost);
    void tell() const;

private:
    ZrString
    values(bool ofPartly) const; // " (3.3000, 5.0000)", so that one finds them. Empty: they show none
};
