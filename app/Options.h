#pragma once

#include <stdexcept>
#include <string>
#include <vector>

/// A fault of whoever started the program, in one line.
class UsageError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

struct Options
{
    struct Picture
    {
        std::string file;
        std::string
            line; ///< taken of the first frame after a log line with this text; of the last one if empty
    };

    std::string content;
    std::string storage;
    bool headless = false;
    int width = 1280, height = 720;
    double step = 0;     ///< seconds that every clock advances by in each frame; 0 for real clocks
    int frames = 0;      ///< after which the program ends; 0 for as many as it likes
    bool strict = false; ///< the first error in the log ends it
    std::vector<Picture> pictures;
    std::string authority;
    bool phone = false;
    std::string account; ///< on the phone; empty for the one that it comes with
    bool help = false;
    std::vector<std::string> gameArguments;

    static const char* const c_help;
    static Options Read(int count, char** words);
};
