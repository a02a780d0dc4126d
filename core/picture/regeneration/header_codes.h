// What begins or ends on the way to the display list. The same code opens an object and closes it.
#pragma once

#include "base/old_globals.h"

enum VHEADTAIL_VALUES : int {};

namespace HeaderCode
{
constexpr VHEADTAIL_VALUES code(int value)
{
    return static_cast<VHEADTAIL_VALUES>(value);
}

inline constexpr VHEADTAIL_VALUES Cancel = code(0); // drops the object that is being drawn
inline constexpr VHEADTAIL_VALUES Entity = code(1);
inline constexpr VHEADTAIL_VALUES NestedEntity = code(9);

// Old polylines, each vertex an object of its own.
inline constexpr VHEADTAIL_VALUES Polyline = code(2);
inline constexpr VHEADTAIL_VALUES NestedPolyline = code(10);
inline constexpr VHEADTAIL_VALUES Vertex = code(3);
inline constexpr VHEADTAIL_VALUES NestedVertex = code(11);
inline constexpr VHEADTAIL_VALUES SequenceEnd = code(4); // also of attributes
inline constexpr VHEADTAIL_VALUES NestedSequenceEnd = code(12);

// Objects with others inside. They begin with one code and end with another, or with "unseen" when nothing
// was drawn.
inline constexpr VHEADTAIL_VALUES Container = code(5);
inline constexpr VHEADTAIL_VALUES NestedContainer = code(13);
inline constexpr VHEADTAIL_VALUES Dimension = code(23);
inline constexpr VHEADTAIL_VALUES NestedDimension = code(24);
inline constexpr VHEADTAIL_VALUES ContainerEnd = code(16);
inline constexpr VHEADTAIL_VALUES NestedContainerEnd = code(17);
inline constexpr VHEADTAIL_VALUES CopyEnd = code(18); // of an array of references; the next copy follows
inline constexpr VHEADTAIL_VALUES Unseen = code(25);
inline constexpr VHEADTAIL_VALUES NestedUnseen = code(26);

inline constexpr VHEADTAIL_VALUES WithAttributes = code(14);
inline constexpr VHEADTAIL_VALUES NestedWithAttributes = code(15);
inline constexpr VHEADTAIL_VALUES AttributesFollow = code(19);
inline constexpr VHEADTAIL_VALUES NestedAttributesFollow = code(20);
inline constexpr VHEADTAIL_VALUES Attribute = code(21);
inline constexpr VHEADTAIL_VALUES NestedAttribute = code(22);

// Inside an object.
inline constexpr VHEADTAIL_VALUES Traits = code(27);
inline constexpr VHEADTAIL_VALUES Layer = code(28);
inline constexpr VHEADTAIL_VALUES Marker = code(29); // of what follows; stands in place of the object's id
inline constexpr VHEADTAIL_VALUES Material = code(30);
inline constexpr VHEADTAIL_VALUES Mapper = code(31);
inline constexpr VHEADTAIL_VALUES OwnStrokes = code(35); // of a container itself
} // namespace HeaderCode
