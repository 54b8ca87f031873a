#include "app/Program.h"

#include <cstdio>

int main(int count, char** words)
{
    try
    {
        Options options = Options::Read(count, words);
        if (options.help)
        {
            std::fputs(Options::c_help, stdout);
            return 0;
        }
        return Program(std::move(options), words[0]).Run();
    }
    catch (const UsageError& error)
    {
        std::fprintf(stderr, "virad: %s (see --help)\n", error.what());
        return 2;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "virad: %s\n", error.what());
        return 1;
    }
}
