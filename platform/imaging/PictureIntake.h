// Takes the rows of a picture out of its file. One that has more pixels than are wanted comes smaller: each
// of its pixels is the mean of a square of them, and the whole is never in the memory.
#pragma once

#include <array>

#include "imaging/image.h"
#include "imaging/SharedPicture.h"

namespace zr
{
class PictureIntake
{
public:
    explicit PictureIntake(std::int64_t mostPixels = zr::mostPixels) : m_most(mostPixels) {}
    explicit PictureIntake(const PagePart& part) : m_most(0), m_part(part) {}

    bool begin(std::int64_t width, std::int64_t height); // of the file. False: there is no such picture
    int width() const { return m_width; }
    int height() const { return m_height; }
    bool isWhole() const { return m_row.empty(); } // as the file has it

    // One row of the file, which is filled and then done with, from the top down or up. Those of a whole
    // picture stay where they are.
    Imvel::ImagePixel* row(int fromTop);
    void endRow(int fromTop);

    Imvel::Image take() { return std::move(m_image); }

private:
    void chooseSide();
    void average(Imvel::ImagePixel* to);

    const std::int64_t m_most;
    PagePart m_part{}; // that is wanted, in squares. Of no width: all
    int m_width = 0, m_height = 0;
    int m_side = 1; // of the squares
    Imvel::Image m_image;
    std::vector<Imvel::ImagePixel> m_row;
    // Of each square: red, green and blue as strong as they cover, then how much that is.
    std::vector<std::array<std::uint32_t, 4>> m_sums;
    int m_rowsTaken = 0; // of these squares
};

// Each takes its kind of file. False: it is damaged, or too large.
bool readPng(std::string_view bytes, PictureIntake& intake);
bool readJpeg(std::string_view bytes, PictureIntake& intake);
bool readTiff(std::string_view bytes, PictureIntake& intake);
bool readBitmap(std::string_view bytes, PictureIntake& intake);

void silenceTiff(); // the library tells the terminal what it finds odd
} // namespace zr
