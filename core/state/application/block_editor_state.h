// Whether a document shows the block editor.
#pragma once

namespace BlockEditing
{
inline constexpr unsigned IsOpen = 0x1;
inline constexpr unsigned IsWanted = 0x2; // the drawing is a block that is edited there
} // namespace BlockEditing

struct BlockEditorState {
    unsigned mode = 0; // BlockEditing; one a document
};
