// Turns a folder of content files into bundles, with the file list, the manifest and the version record.
//
//     pack CONTENT OUTPUT [--package FOLDER] [--convert] [--mask NUMBER]
//
// OUTPUT is what a content server gives out, the package FOLDER is what lies beside the program. There the copies
// of bundles may lie under other names and be masked.

#include "engine/io/Files.h"
#include "engine/objects/Frame.h"
#include "tools/pack/Packer.h"

#include <charconv>
#include <cstdio>
#include <stdexcept>

namespace
{
PackOptions ReadOptions(std::vector<std::string> words)
{
    PackOptions options;
    std::vector<std::string> folders;
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        const std::string& word = words[i];
        if (word == "--convert")
            options.convertNames = true;
        else if (word == "--package" && i + 1 < words.size())
            options.package = words[++i];
        else if (word == "--mask" && i + 1 < words.size())
        {
            const std::string& number = words[++i];
            auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), options.mask);
            if (error != std::errc() || *end)
                throw std::invalid_argument("\"" + number + "\" is no number");
        }
        else if (word.starts_with("--"))
            throw std::invalid_argument("unknown option or no value: " + word);
        else
            folders.push_back(word);
    }
    if (folders.size() != 2)
        throw std::invalid_argument(
            "usage: pack CONTENT OUTPUT [--package FOLDER] [--convert] [--mask NUMBER]");
    options.content = folders[0];
    options.output = folders[1];
    return options;
}
} // namespace

int main(int count, char** words)
try
{
    const Result<void> packed = Pack(ReadOptions({words + 1, words + count}));
    Frame::Reset(); // what ended while templates were checked waits for the end of a frame
    if (!packed)
        throw std::runtime_error(packed.error());
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
