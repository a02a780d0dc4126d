#include "imaging/pictures.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <list>
#include <mutex>
#include <new>
#include <optional>

#include "imaging/image.h"
#include "imaging/jpeg.h"
#include "imaging/pages.h"
#include "pal/FileSystem.h"
#include "pal/memory.h"
#include "pal/Operation.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr std::int64_t mostShown = 100'000'000;     // pixels of one; more than that come smaller
constexpr std::size_t least = std::size_t{4} << 20; // one that finds no room left still shows what it is
constexpr std::uintmax_t mostFileBytes = std::uintmax_t{1} << 30;

std::atomic<std::size_t> bytesInUse{0};

// Bytes that all pictures together may take: scans of many sheets are to be sharp.
std::size_t budget()
{
    constexpr std::size_t always = std::size_t{1} << 30, share = 4;
    static const std::size_t ofMachine = bytesOfMachine() / share;
    return std::max(always, ofMachine);
}

struct FileState {
    std::filesystem::file_time_type changed;
    std::uintmax_t size = 0;

    bool operator==(const FileState&) const = default;
};

// No pipe or device, which could keep us waiting for ever.
std::optional<FileState> stateOf(const ZrString& path)
{
    std::error_code error;
    const std::filesystem::path file = toUtf8(path);
    if (!std::filesystem::is_regular_file(file, error))
        return {};
    const FileState state{std::filesystem::last_write_time(file, error),
                          std::filesystem::file_size(file, error)};
    return error || state.size > mostFileBytes ? std::optional<FileState>() : state;
}

// What becomes of each strength of red, green and blue.
std::array<std::uint8_t, 256> tonesOf(const PictureLook& look)
{
    const double steepness = look.contrast < 50 ? look.contrast / 50.0 : 1 + (look.contrast - 50) / 12.5;
    std::array<std::uint8_t, 256> tones;
    for (int i = 0; i < 256; ++i) {
        const double tone = 127.5 + (i - 127.5) * steepness + (look.brightness - 50) * 255 / 50.0;
        tones[static_cast<std::size_t>(i)] = static_cast<std::uint8_t>(std::clamp(tone, 0.0, 255.0) + 0.5);
    }
    return tones;
}

// Out of the same memory: there may be much of it.
PixelLevel levelOf(Imvel::Image image, const PictureLook& look)
{
    PixelLevel level{image.width(), image.height(), std::move(image).takePixels()};
    const std::array<std::uint8_t, 256> tones = tonesOf(look);
    const std::uint32_t strength = static_cast<std::uint32_t>(std::clamp(100 - look.fade, 0, 100));
    const auto width = static_cast<std::ptrdiff_t>(level.width);
    for (auto low = level.pixels.begin(), high = level.pixels.end() - width; low < high;
         low += width, high -= width)
        std::swap_ranges(low, low + width, high);
    for (std::uint32_t& pixel : level.pixels) {
        const std::uint32_t alpha = pixel >> 24, paper = look.isOpaque ? 255 - alpha : 0;
        const auto part = [&](int shift) {
            return (tones[pixel >> shift & 0xFF] * alpha + 255 * paper + 127) / 255 * strength / 100;
        };
        pixel = (alpha + paper) * strength / 100 << 24 | part(0) << 16 | part(8) << 8 | part(16);
    }
    return level;
}

// Much of the page is neither clear nor black nor white.
bool isColourful(const Imvel::Image& page)
{
    constexpr int step = 4, faintest = 240, darkest = 16; // some pixels stand for all
    constexpr double much = 0.25;
    int seen = 0, coloured = 0;
    for (int y = 0; y < page.height(); y += step)
        for (int x = 0; x < page.width(); x += step, ++seen) {
            const std::uint32_t pixel = page.row(y)[x];
            const auto [low, high] = std::minmax({pixel & 0xFF, pixel >> 8 & 0xFF, pixel >> 16 & 0xFF});
            coloured += pixel >> 24 > faintest && low < faintest && high > darkest;
        }
    return coloured > much * seen;
}

std::size_t roomLeft()
{
    const std::size_t used = bytesInUse;
    return std::max(used < budget() ? budget() - used : 0, least);
}

// As sharp as its file, where the memory keeps less: a detail of a scan would be blurred on paper, and so
// would the last of many scans. Plots ask for one part after the other, so the file is kept if it isn't too
// large.
PixelLevel partOfFile(const ZrString& path, const PictureLook& look, int heightOfPage, const PagePart& part)
{
    static std::mutex mutex;
    static std::pair<ZrString, Imvel::Image> kept;
    const std::lock_guard lock(mutex);
    if (kept.first != path || kept.second.width() != part.pageWidth) {
        kept = {};
        std::string bytes;
        if (!readFile(path, bytes))
            return {};
        if (std::int64_t{part.pageWidth} * heightOfPage > mostShown)
            return levelOf(decodePart(bytes, part), look);
        kept = {path, decodePart(bytes, {part.pageWidth, 0, 0, part.pageWidth, heightOfPage})};
    }
    const Imvel::Image& all = kept.second;
    Imvel::Image cut(std::min(part.width, all.width() - part.left),
                     std::min(part.height, all.height() - part.top));
    for (int y = 0; y < cut.height(); ++y)
        std::copy_n(all.row(all.height() - part.top - cut.height() + y) + part.left, cut.width(), cut.row(y));
    if (part.left + cut.width() == all.width() && part.top + cut.height() == all.height())
        kept = {};
    return levelOf(std::move(cut), look);
}

std::shared_ptr<const SharedPicture> read(const PictureFile& file, const PictureLook& look)
{
    auto picture = std::make_unique<SharedPicture>();
    {
        Imvel::Image image;
        if (isPagesFile(file.path)) {
            Page page = readPage(file.path, file.page);
            image = std::move(page.picture);
            picture->width = page.width;
            picture->height = page.height;
            picture->isInk = !look.isOpaque;
            picture->isArtwork = isColourful(image);
            picture->paintPart = [=, width = page.width](const PagePart& part) {
                return levelOf(readPagePart(file.path, file.page, width, part), look);
            };
        } else {
            std::string bytes;
            FilePicture found = readFile(file.path, bytes) ? decodeShown(bytes, mostShown) : FilePicture();
            image = std::move(found.image);
            picture->width = found.width;
            picture->height = found.height;
            picture->turn = turnOfPhoto(bytes);
            picture->isOfPixels = true;
            picture->paintPart = [=, width = found.width, height = found.height](const PagePart& part) {
                const int together = (width + part.pageWidth - 1) / part.pageWidth;
                return partOfFile(file.path, look, (height + together - 1) / together, part);
            };
        }
        if (image.isEmpty())
            return nullptr;
        picture->levels.push_back(levelOf(std::move(image), look));
    }
    while (picture->bytes() / 3 * 4 > roomLeft()) // with the smaller ones
        picture->levels.front() = halved(picture->levels.front(), picture->isInk);
    addSmallerLevels(*picture);
    const std::size_t bytes = picture->bytes();
    bytesInUse += bytes;
    return {picture.release(), [bytes](const SharedPicture* done) {
                delete done;
                bytesInUse -= bytes;
            }};
}

// A small file may hold more than there is memory for: the drawing does without it then.
std::shared_ptr<const SharedPicture> readIfItFits(const PictureFile& file, const PictureLook& look)
{
    try {
        return read(file, look);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

struct Kept {
    PictureFile file;
    PictureLook look;
    FileState state;
    std::shared_ptr<const SharedPicture> picture; // null: it can't be read
};

class Store
{
public:
    std::shared_ptr<const SharedPicture> get(const PictureFile& file, const PictureLook& look)
    {
        const std::optional<FileState> state = stateOf(file.path);
        const std::lock_guard lock(m_mutex);
        const auto found = std::ranges::find_if(
            m_kept, [&](const Kept& each) { return each.file == file && each.look == look; });
        if (found != m_kept.end() && state == found->state) {
            m_kept.splice(m_kept.begin(), m_kept, found);
            return found->picture;
        }
        if (found != m_kept.end())
            m_kept.erase(found);
        if (!state)
            return nullptr;
        makeRoom();
        std::shared_ptr<const SharedPicture> picture = readIfItFits(file, look);
        // Whoever gave up waiting may want it later.
        if (picture || !Quenlark::Zorvexa::PAL::Operation::userBreak(true, 0))
            m_kept.push_front({file, look, *state, picture});
        return picture;
    }

private:
    // The next one takes as much as the largest, perhaps. Shown ones stay, whoever forgets them here.
    void makeRoom()
    {
        constexpr std::size_t most = 1000;
        while (!m_kept.empty() && (bytesInUse > budget() / 2 || m_kept.size() > most)) {
            const auto unused = std::find_if(m_kept.rbegin(), m_kept.rend(),
                                             [](const Kept& each) { return each.picture.use_count() < 2; });
            if (unused == m_kept.rend())
                return;
            m_kept.erase(std::next(unused).base());
        }
    }

    std::mutex m_mutex;
    std::list<Kept> m_kept; // the one asked for last first
};

} // namespace

bool isPagesFile(const wchar_t* path)
{
    const ZrString name(path);
    return name.size() > 4 && name.substr(name.size() - 4).equalsNoCase(L".pdf");
}

std::shared_ptr<const SharedPicture> shownPicture(const PictureFile& file, const PictureLook& look)
{
    static Store store;
    return store.get(file, look);
}

} // namespace zr
