/*
 * Carries the data of a ZrDbMLeader and of a ZrDbMLeaderStyle to and from exchange groups, with
 * one overload for each direction.
 */
#pragma once

#include "database/exchange/fields.h"

class ZrDbMLeader;
class ZrDbMLeaderStyle;

namespace zr
{

void fields(FieldWriter& f, ZrDbMLeader& leader);
void fields(FieldReader& f, ZrDbMLeader& leader);
void fields(FieldWriter& f, ZrDbMLeaderStyle& style);
void fields(FieldReader& f, ZrDbMLeaderStyle& style);

} // namespace zr
