// One object that the user clicks on, for programs. Points are the user's; prompts may be null. All answer a
// ListStatus: Keyword when a keyword was typed, Error when nothing lies there (ERRNO 7), or after Enter (52).
#pragma once

#include "runtime/resbuf.h"

class ZrSelectionPreview;

// The preview shows what would become of the object under the pointer.
int zredEntSel(const wchar_t* prompt, zds_name* entity, double* point, ZrSelectionPreview* preview = nullptr);

// The innermost object inside of block references: `containers` are these, the innermost first, as a new list
// of names, and the matrix leads from its own coordinates to the world. Null: it lies in no block.
int zredNEntSel(const wchar_t* prompt, zds_name* entity, double* point, double (*rows)[3],
                resbuf** containers);
// The same with a matrix of columns. With `atPoint` nobody is asked: what lies at the given point.
int zredNEntSelP(const wchar_t* prompt, zds_name* entity, double* point, int atPoint, double (*matrix)[4],
                 resbuf** containers);
int zredGetNEntAtPoint(const double* point, zds_name* entity, double (*matrix)[4],
                       resbuf** containers); // 0: nothing lies there

// The same two, for all that there is to know.
namespace NestedPickOption
{
inline constexpr int ThroughViewports = 1; // on a layout; the viewport then is the last of the containers
} // namespace NestedPickOption
struct NestedPickAnswer {
    zds_name* entity;
    double (*matrix)[4];
    resbuf** containers;
    long long* marker = nullptr; // of the part that was drawn there; may be null

    bool isComplete() const { return entity && matrix && containers; }
};
int zredNEntSelPEx(const wchar_t* prompt, double* point, int atPoint, const NestedPickAnswer& answer,
                   int options = 0);
// For samplers of drags, where the others are Rejected: answers also each movement of the pointer, with what
// lies there. The input status is a UDStatus, or the number of the keyword.
int zredNEntSelPExInDragger(const wchar_t* prompt, double* point, int atPoint, const NestedPickAnswer& answer,
                            int options, int& inputStatus);
int zredGetNEntAtPoint(const double* point, const NestedPickAnswer& answer, int options = 0);
