// Opens drawings that are protected by a password.
#include <algorithm>
#include <vector>

#include "database/drawing_files.h"
#include "database/file/source.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/utf8.h"

namespace zr
{
namespace
{

// One that opened a drawing, and the key of that drawing: whoever opens it again needn't wait.
struct KnownPassword {
    std::string password;
    std::shared_ptr<const EncryptionKey> secret;

    // The key comes first because it spares the wait; the password helps with a drawing that has
    // another key.
    bool opens(DrawingFile& file) const { return file.unlock(secret) || file.unlock(password); }
};

// Those that opened a drawing while the program runs: references often have the same. The last one is the
// newest.
class KnownPasswords
{
public:
    ~KnownPasswords()
    {
        for (KnownPassword& each : m_known)
            wipe(each.password);
    }

    // Tries the newest first and leaves the order as it is.
    bool open(DrawingFile& file) const
    {
        return std::any_of(m_known.rbegin(), m_known.rend(),
                           [&](const KnownPassword& each) { return each.opens(file); });
    }

    // Remembers a password only once it has opened a file. A known one is looked up first, so that
    // its key is tried too and it isn't kept twice.
    bool open(DrawingFile& file, const std::string& password)
    {
        const auto found = std::find_if(m_known.begin(), m_known.end(),
                                        [&](const KnownPassword& each) { return each.password == password; });
        const bool isRight = found != m_known.end() ? found->opens(file) : file.unlock(password);
        // Either way the password ends up last: with A B C D, a hit on B gives A C D B. The line
        // that stores the key through back() relies on that.
        if (isRight && found == m_known.end())
            add(password);
        else if (isRight)
            std::rotate(found, found + 1, m_known.end());
        if (isRight)
            m_known.back().secret = file.secret();
        return isRight;
    }

private:
    void add(const std::string& password)
    {
        constexpr std::size_t most = 4; // each costs time to try
        // With A B C D known, adding E drops A, the one that was given longest ago.
        if (m_known.size() == most) {
            wipe(m_known.front().password);
            m_known.erase(m_known.begin());
        }
        // The key is still null here; `open` fills it in right after.
        m_known.push_back({password, nullptr});
    }

    std::vector<KnownPassword> m_known;
};

KnownPasswords known;
std::shared_ptr<const EncryptionKey> ownSecret; // see ZrDbOpensOwnFiles

// Wipes its UTF-8 copy whether or not the password was right.
bool opens(DrawingFile& file, const ZrString& typed)
{
    std::string password = toUtf8(typed);
    const bool isRight = known.open(file, password);
    wipe(password);
    return isRight;
}

} // namespace

Zorv::ErrorStatus unlock(DrawingFile& file, const wchar_t* password)
{
    constexpr int tries = 3;
    // What needs no question comes first, and the first success ends the search. A null or empty
    // password is passed over.
    if (file.secret() || file.unlock(ownSecret) || (password && *password && opens(file, password)))
        return Zorv::eOk;
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    if (known.open(file)) {
        host->usedPasswordFromCacheMsg(file.path());
        return Zorv::eOk;
    }
    // The host hears of a wrong password from the second try on. When getPassword returns false,
    // the remaining tries are dropped.
    for (int i = 0; i < tries; ++i) {
        ZrString typed;
        const int options = i ? ZrDbHostApplicationServices::kWrongBefore : 0;
        if (!host->getPassword(file.path(), options, typed))
            break;
        if (opens(file, typed))
            return Zorv::eOk;
    }
    return Zorv::ePasswordNeeded;
}

} // namespace zr

// While this object lives, `unlock` tries the key of this drawing before any password. There is
// one place for such a key, and the destructor empties it, so these objects must not overlap.
ZrDbOpensOwnFiles::ZrDbOpensOwnFiles(const ZrDbDatabase* drawing)
{
    zr::ownSecret = drawing->imp()->source().secret;
}

ZrDbOpensOwnFiles::~ZrDbOpensOwnFiles()
{
    zr::ownSecret = nullptr;
}
