#pragma once

#include <string>

// A photograph whose file notes how the phone was held: see zr::turnOfPhoto.
inline std::string heldPhoto(const std::string& jpeg, int turn)
{
    const std::string notes("\xFF\xE1\0\x22"
                            "Exif\0\0"
                            "II*\0\x08\0\0\0"
                            "\1\0"
                            "\x12\1\3\0\1\0\0\0",
                            28);
    return jpeg.substr(0, 2) + notes + static_cast<char>(turn) + std::string(7, '\0') + jpeg.substr(2);
}
