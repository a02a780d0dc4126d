#pragma once

#include "database/exchange/fields.h"

struct resbuf;
class ZrDbMLeader;
class ZrDbMLeaderStyle;

namespace zr
{

inline constexpr int noteBegins = 300, noteEnds = 301;

void fields(FieldWriter& f, ZrDbMLeader& leader);
void fields(FieldReader& f, ZrDbMLeader& leader);
// Styles of others come behind their notes. These look as they did there, whatever the style says by now.
std::uint32_t ownFieldsOfNote(const ObjectGroups& from); // as the file tells them
void followStyle(ZrDbMLeader& leader, std::uint32_t ownFields);
// The note with its lines, which others keep for each annotation scale: from its beginning to its end.
void writeNote(FieldWriter& f, const ZrDbMLeader& leader);
void takeNote(const resbuf* note, ObjectFinder& finder, ZrDbMLeader& leader);

void fields(FieldWriter& f, ZrDbMLeaderStyle& style);
void fields(FieldReader& f, ZrDbMLeaderStyle& style);

} // namespace zr
