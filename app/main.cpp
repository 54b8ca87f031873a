/*
 * Leads from the command line to the exit code: 2 for a UsageError, 1 for other exceptions, else
 * what Run gives.
 */
#include "app/Program.h"

#include <cstdio>

#include <unistd.h>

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
        auto program = std::make_unique<Program>(std::move(options), words[0]);
        const int code = program->Run();
        const bool startsAgain = program->startsAgain();
        // execv runs no destructors, so everything must be closed and the storage lock released
        // before it. It returns only if it fails; then the code is given as usual.
        program.reset();
        if (startsAgain)
            execv("/proc/self/exe", words);
        return code;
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
