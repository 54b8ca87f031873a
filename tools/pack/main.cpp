// Turns a folder of content files into bundles, with the file list, the manifest and the version record.

#include "client/scripts/LuaEnvironment.h"
#include "engine/io/Files.h"
#include "engine/objects/Frame.h"
#include "tools/pack/Packer.h"
#include "tools/pack/Reference.h"

#include <charconv>
#include <cstdio>
#include <stdexcept>

namespace
{
// ReadTask compares against the same option words in literals of its own, so a new or renamed
// option has to change in both places.
constexpr const char* c_help = R"(Usage: pack CONTENT OUTPUT [options]
       pack --reference FILE

  CONTENT            the folder with the content files and their plan, bundles.json
  OUTPUT             what a content server gives out
  --package FOLDER   what lies beside the program; copies of bundles may lie there under other names and be masked:
  --convert          under other names
  --mask NUMBER      masked with its low byte
  --drawn FOLDER     keeps what sketches became there, so that only changed ones are drawn the next time
  --reference FILE   what scripts can use, for editors of Lua; alone it packs nothing
  --sources FOLDER   where client/ and engine/ lie, whose headers the reference takes comments and names from;
                     the working folder if not given
  --help             this text

Nothing is written when the content has faults. Each is told in a line: file, place, reason. What is likely a mistake, such
as a name in a script that neither the program nor any script defines, is told by a warning, and the content is packed.
)";

// What the command line asks for. Both jobs may be set at once: the reference is written first,
// then the content is packed.
struct Task
{
    PackOptions options;
    // Empty means that no reference is wanted.
    std::string reference;
    // ReadSources gets this with "/engine" and "/client" put behind it, so the default reads
    // ./engine and ./client.
    std::string sources = ".";
    bool packs = true;
};

// Sorts the words into options and folders, which may be mixed in any order. An option that takes
// a value matches only if a word follows it; as the last word, "--mask" falls through to the "--"
// test and is refused there.
Task ReadTask(std::vector<std::string> words)
{
    Task task;
    PackOptions& options = task.options;
    std::vector<std::string> folders;
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        const std::string& word = words[i];
        if (word == "--convert")
            options.convertNames = true;
        else if (word == "--package" && i + 1 < words.size())
            options.package = words[++i];
        else if (word == "--drawn" && i + 1 < words.size())
            options.drawn = words[++i];
        else if (word == "--reference" && i + 1 < words.size())
            task.reference = words[++i];
        else if (word == "--sources" && i + 1 < words.size())
            task.sources = words[++i];
        else if (word == "--mask" && i + 1 < words.size())
        {
            const std::string& number = words[++i];
            auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), options.mask);
            // The string ends in a null character, so anything else at the stopping point is
            // left-over text. "12" passes; "12x" and "0x10" stop at the x, and an empty word gives
            // an error.
            if (error != std::errc() || *end)
                throw std::invalid_argument("\"" + number + "\" is no number");
        }
        else if (word.starts_with("--"))
            throw std::invalid_argument("unknown option or no value: " + word + "; --help lists them");
        else
            folders.push_back(word);
    }
    // "--reference api.lua" alone gives false. With even one folder it is true, and the count
    // below then demands both.
    task.packs = task.reference.empty() || !folders.empty();
    if (!task.packs)
        return task;
    // This throws before main writes anything, so a wrong count of folders leaves no reference
    // file behind either.
    if (folders.size() != 2)
        throw std::invalid_argument("a content folder and an output folder are needed; see --help");
    options.content = folders[0];
    options.output = folders[1];
    return task;
}

/// Reads the source files of a folder and of all below it; a folder that is missing has none.
void ReadSources(const std::string& folder, lua::Headers& headers)
{
    const auto entries = Files::List(folder);
    // Ends quietly, as does a file that can't be read: with a wrong --sources the reference is
    // still written, but lacks the headers' names and comments.
    if (!entries)
        return;
    for (const Files::Entry& entry : *entries)
    {
        const std::string path = folder + '/' + entry.name;
        if (entry.isFolder)
            ReadSources(path, headers);
        else if (path.ends_with(".h") || path.ends_with(".cpp"))
            if (const auto text = Files::ReadText(path))
                path.ends_with(".h") ? headers.Read(*text) : headers.ReadRegistrations(*text);
    }
}

void Write(const std::string& file, const std::string& text)
{
    Result<void> done = Files::CreateFoldersFor(file);
    // Tried only once the folders exist; the one test below then reports whichever step failed.
    if (done)
        done = Files::Write(file, text);
    if (!done)
        throw std::runtime_error(done.error());
}
} // namespace

// The try block spans the whole function, so every standard exception ends as text on stderr and
// exit code 1.
int main(int count, char** words)
try
{
    if (count == 2 && std::string_view(words[1]) == "--help")
        return std::fputs(c_help, stdout), 0;
    Task task = ReadTask({words + 1, words + count});
    if (!task.reference.empty())
    {
        // One object gathers both source trees, and must be filled before Reference looks names up
        // in it.
        lua::Headers headers;
        for (const char* folder : {"/engine", "/client"})
            ReadSources(task.sources + folder, headers);
        Write(task.reference, lua::Reference(headers) + LuaEnvironment::c_globals);
    }
    if (!task.packs)
        return 0;
    // Warnings go to stderr and leave the exit code at 0.
    task.options.warn = [](const std::string& line) { std::fprintf(stderr, "Warning: %s\n", line.c_str()); };
    const Result<void> packed = Pack(task.options);
    Frame::Reset(); // what ended while templates were checked waits for the end of a frame
    // Tested only after the reset, so that a failed pack is cleared up too.
    if (!packed)
        throw std::runtime_error(packed.error());
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
