// Says what words in the corners of a viewport are for, once the pointer has rested on them.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "runtime/ZrPoint.h"
#include "runtime/ZrString.h"
#include "viewaids/OverlayPicture.h"

class ZrViewport;

struct CornerTipText {
    const ZrViewport* viewport = nullptr; // null: there is nothing to say
    ZrPoint<int> corner;                  // below the words, in the drawing window; rows go down
    std::vector<ZrString> lines;
};

class CornerTip
{
public:
    using Find = std::function<CornerTipText(long long part)>;
    explicit CornerTip(Find find) : m_find(std::move(find)) {}

    void follow(long long part); // that lies under the pointer; 0: none
    void end();

private:
    static bool hasRested(void* tip, unsigned long long);
    void show();

    const Find m_find;
    long long m_part = 0;
    unsigned long long m_timer = 0;
    std::optional<OverlayPicture> m_picture;
};
