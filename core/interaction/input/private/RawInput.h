// One item of input, character by character: from a script, a macro or a device.
#pragma once

#include <optional>

#include "input/CZrCoreInput.h"
#include "requests/TypedNesting.h"

class ZrApInputBufferImp;

class RawInput
{
public:
    RawInput(CZrCoreInput& engine, upacket& packet, CCmdThroat& throat, DocumentInput& document,
             ZrApInputBufferImp& line)
        : m_engine(engine), m_packet(packet), m_throat(throat), m_document(document), m_line(line)
    {
    }

    int run(); // its length; 0: cancelled or empty; −1: the device has ended the read

private:
    using Result = std::optional<int>; // none: read on
    enum class Source { Script, Macro, Device };

    // Where the next character comes from.
    Result next();
    Result deviceEvent(int code, int x, int y);
    Result pick();
    Result sample(bool isMotion);
    void menuPick(int code, int item);
    void take(wchar_t character, Source source);

    Result character(wchar_t c);
    Result cancel(bool forced);
    Result enter();
    Result space();
    Result tab();
    Result backspace();
    Result macroCharacter(wchar_t c); // those that mean something in a macro only
    Result accept(wchar_t terminator);
    Result ordinary(wchar_t c);

    bool has(unsigned bit) const { return (m_packet.controlBits & bit) != 0; }
    bool spaceEnds();
    bool nestingIsOpen();
    TypedNesting nesting(); // before the caret
    bool nothingTyped() const;

    CZrCoreInput& m_engine;
    upacket& m_packet;
    CCmdThroat& m_throat;
    DocumentInput& m_document;
    ZrApInputBufferImp& m_line;
    Source m_source = Source::Device;

    // A pasted program can be one line of a million letters, so each is read once.
    struct {
        int timesRewritten = -1;
        std::size_t length = 0;
        TypedNesting nesting;
    } m_read;
};

// As characters to read; undo learns its name. `code`: InputEventCode.
ZrString macroOfMenuItem(int item, int code);

// Keys that switch drafting aids. False: not one of them.
bool switchDraftingAid(wchar_t key, upacket& packet);
