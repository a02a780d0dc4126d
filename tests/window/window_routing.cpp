/*
 * Sends key messages through preRouteMessage of a window with a parent and checks who sees them
 * and whether they go on. Both windows record the keys shown to their previews, and one may take a
 * chosen key. The point is the link between two messages: a key that was taken must not leave its
 * character behind, which arrives as a message of its own.
 */
#include "hostui/ZrApWindow.h"
#include "pal/messages.h"

namespace
{
namespace WindowMessage = zr::WindowMessage;

class Window : public ZrApWindowImp
{
public:
    Window* parent = nullptr;
    unsigned long long takes = 0; // the key that its preview takes
    bool translates = true;
    std::string seen;

    void* windowHandle() const override { return nullptr; }

protected:
    bool subRouteMessage(void*, unsigned, unsigned long long, long long, long long&) override
    {
        return false;
    }
    // The way upwards ends at a window whose parent is null.
    ZrApWindowImp* subGetParent() override { return parent; }
    bool previewMessage(const tagMSG& message) override
    {
        seen += static_cast<char>(message.wParam);
        return message.wParam == takes;
    }
    bool emulatePreTranslation() override { return translates; }
};

TEST(WindowRouting, SwallowsTheCharacterOfAKeyThatAPreviewTook)
{
    Window frame, window;
    window.parent = &frame;
    frame.takes = 'A';
    long long result = 0;
    const auto route = [&](unsigned message, char key) {
        // Goes through unsigned char, so that a character above 127 would not become a huge number
        // by sign extension.
        return window.preRouteMessage(nullptr, message, static_cast<unsigned char>(key), 0, result);
    };
    EXPECT_TRUE(route(WindowMessage::KeyDown, 'A'));
    EXPECT_TRUE(route(WindowMessage::Character, 'a')); // nobody sees it
    EXPECT_FALSE(route(WindowMessage::Character, 'b'));
    // The first letter comes from the key and the second from the later character; the swallowed
    // "a" reached neither preview.
    EXPECT_EQ(window.seen, "Ab");
    EXPECT_EQ(frame.seen, "Ab");

    EXPECT_TRUE(route(WindowMessage::KeyDown, 'A'));
    // A key that nobody takes ends the swallowing begun by the key before it, so the character
    // after it passes.
    EXPECT_FALSE(route(WindowMessage::KeyDown, 'B')); // its character is its own
    EXPECT_FALSE(route(WindowMessage::Character, 'b'));

    // Without emulated translation the window does not hold back characters, even after a key that
    // was taken.
    window.translates = false;
    EXPECT_TRUE(route(WindowMessage::KeyDown, 'A'));
    EXPECT_FALSE(route(WindowMessage::Character, 'a'));
}

} // namespace
