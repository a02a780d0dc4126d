// A record that tools find in the program's memory by its marker, and that tells them its patch level.
#pragma once

#include <cstdint>

struct PatchPacket {
    wchar_t marker[4];
    std::int32_t kind;
    const wchar_t* version; // "": none was applied
    std::int32_t size;
    const unsigned char* code;
    std::int16_t codeLength;
    unsigned char* data;
};

extern wchar_t patch_version[32]; // the text, and behind its end a marker
extern PatchPacket patch_pkt;
PatchPacket& patch(); // ends the program when the record names more than there is
