// What the runtime needs from the layers above it. Each layer fills in its own when it starts; without one
// the runtime does with less.
#pragma once

struct resbuf;
class ZrRxClass;
class ZrRxUnitStyle;
class ZrString;

struct ZrRtHooks {
    // Named variables that live in the user's profile, or in the current drawing. Texts come from malloc and
    // are taken over. False: nothing stored.
    bool (*readProfileVariable)(const wchar_t* name, resbuf& value) = nullptr;
    void (*writeProfileVariable)(const wchar_t* name, const resbuf& value) = nullptr;
    void (*removeProfileVariable)(const wchar_t* name) = nullptr;
    bool (*readDrawingVariable)(const wchar_t* name, resbuf& value) = nullptr;
    bool (*writeDrawingVariable)(const wchar_t* name, const resbuf& value) = nullptr; // false: no drawing

    // The language of the program, "de-DE", as texts are first read.
    const wchar_t* (*productLanguage)() = nullptr;

    // Modules. Without mayLoad only those of the installation load.
    bool (*findFile)(const wchar_t* name, ZrString& path) = nullptr; // along the support path
    bool (*mayLoad)(const wchar_t* path) = nullptr;
    void (*print)(const wchar_t* text) = nullptr; // on the command line

    bool (*isInDrawings)(const ZrRxClass* kind) = nullptr; // objects of it live in one

    // How people read distances and angles in the current drawing.
    const ZrRxUnitStyle* unitStyle = nullptr;
};

ZrRtHooks& zrrxHooks();
