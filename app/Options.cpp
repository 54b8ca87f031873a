/*
 * Turns the command line into an Options value and holds the help text. Read lets getopt_long take
 * one option at a time, puts its value into the matching field and sends numbers through
 * ReadNumber; what it cannot accept is thrown as a UsageError. The position and the current value
 * live in getopt's globals optind and optarg, so a second call would go on where the first one
 * stopped.
 */
#include "app/Options.h"

#include <charconv>

#include <getopt.h>

const char* const Options::c_help = R"(Usage: virad [options] [-- what the game itself is to read]

  --content DIR        the game's package; "content" beside the program if left out
  --storage DIR        where everything is kept that the game writes; made if it is missing
  --headless           without a window
  --size 1280x720      of the window, or of the picture when there is none
  --step SECONDS       every clock advances by this in each frame; only web requests are waited for in real time
  --frames N           end after so many frames
  --strict             end with code 3 at the first error in the log
  --picture FILE       save the last frame as PNG
  --picture FILE@TEXT  save the second frame after a log line with TEXT; may be given several times
  --ca FILE            trust the certificate authority of this certificate too
  --phone              play the part of an Android phone
  --account NAME       who logs in on that phone
  --help               this text
)";

namespace
{
// The whole text has to be the number: "12px" fails because the end is not reached, and an empty
// text fails at once. Both bounds are exclusive, so 0 and 1'000'000'000 are refused.
template <class T>
T ReadNumber(const std::string& option, std::string_view text)
{
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // Written so that it refuses what is no number at all, too.
    if (error != std::errc() || end != text.data() + text.size() || !(value > 0 && value < 1'000'000'000))
        throw UsageError(option + ": \"" + std::string(text) + "\" is no number above 0");
    return value;
}
} // namespace

Options Options::Read(int count, char** words)
{
    // getopt_long returns these values. Running from 1 to 12, they stay clear of ':' and '?',
    // which come out of the same call and meet them in the same switch.
    enum : int
    {
        Content = 1,
        Storage,
        Headless,
        Size,
        Step,
        Frames,
        Strict,
        Picture,
        Authority,
        Phone,
        Account,
        Help
    };
    // The empty entry at the end is needed: getopt_long is given no count and stops there. It also
    // accepts a beginning that fits one name alone, such as --head for --headless.
    static const option c_options[] = {{"content", required_argument, nullptr, Content},
                                       {"storage", required_argument, nullptr, Storage},
                                       {"headless", no_argument, nullptr, Headless},
                                       {"size", required_argument, nullptr, Size},
                                       {"step", required_argument, nullptr, Step},
                                       {"frames", required_argument, nullptr, Frames},
                                       {"strict", no_argument, nullptr, Strict},
                                       {"picture", required_argument, nullptr, Picture},
                                       {"ca", required_argument, nullptr, Authority},
                                       {"phone", no_argument, nullptr, Phone},
                                       {"account", required_argument, nullptr, Account},
                                       {"help", no_argument, nullptr, Help},
                                       {}};
    Options options;
    for (;;)
    {
        // Kept for the error messages before getopt_long moves optind on. At the end of the words
        // it stays empty, as words[count] is a null pointer.
        const std::string word = optind < count ? words[optind] : "";
        // "+" stops at the first word that is no option instead of moving it behind the others;
        // ":" has a missing value reported as ':' rather than '?'.
        int found = getopt_long(count, words, "+:", c_options, nullptr); // no message of its own
        if (found < 0)
            break;
        const std::string value = optarg ? optarg : "";
        switch (found)
        {
        case Content:
            options.content = value;
            break;
        case Storage:
            options.storage = value;
            break;
        case Headless:
            options.headless = true;
            break;
        case Size:
        {
            // "1280x720" has its cross at 4 and gives "1280" and "720". Without a cross the height
            // is an empty text, which ReadNumber refuses; the limits to size() matter here, since
            // npos + 1 would wrap to 0 and read the width again as the height.
            std::size_t cross = std::min(value.find('x'), value.size());
            options.width = ReadNumber<int>("--size", value.substr(0, cross));
            options.height = ReadNumber<int>("--size", value.substr(std::min(cross + 1, value.size())));
            break;
        }
        case Step:
            options.step = ReadNumber<double>("--step", value);
            break;
        case Frames:
            options.frames = ReadNumber<int>("--frames", value);
            break;
        case Strict:
            options.strict = true;
            break;
        case Picture:
        {
            // The first '@' divides: "a.png@Loaded" gives the file "a.png" and the text "Loaded",
            // and a later '@' belongs to the text. Without one the text is empty, which asks for
            // the last frame.
            std::size_t at = std::min(value.find('@'), value.size());
            options.pictures.push_back({value.substr(0, at), value.substr(std::min(at + 1, value.size()))});
            break;
        }
        case Authority:
            options.authority = value;
            break;
        case Phone:
            options.phone = true;
            break;
        case Account:
            options.account = value;
            break;
        case Help:
            options.help = true;
            break;
        case ':':
            throw UsageError(word + " needs a value");
        default:
            throw UsageError("unknown option " + word);
        }
    }
    // getopt_long steps over "--", so it stands just before optind if it ended the options. "virad
    // -- a" passes "a" on to the game, while "virad a" is refused.
    if (optind < count && std::string_view(words[optind - 1]) != "--")
        throw UsageError("unknown word " + std::string(words[optind]));
    options.gameArguments.assign(words + optind, words + count);
    return options;
}
