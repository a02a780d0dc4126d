// Where in a drawing an object lies. Vertices and attributes lie where the object lies that they belong to.
#pragma once

#include "database/stub.h"

ZrDbStub* stubsBlockId(const ZrDbStub* object);  // the block; null: in none
bool getVpVis(const ZrDbStub* object);           // on the sheet in use
bool isInInactiveLayout(const ZrDbStub* object); // on a sheet that the user doesn't see
bool isGraphicalEntity(const ZrDbStub* object);  // in a block whose objects are drawn at all
