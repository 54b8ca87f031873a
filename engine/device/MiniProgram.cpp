/*
 * Answers host requests from values kept in one shared state, through handlers queued for the main
 * thread.
 */
#include "engine/device/MiniProgram.h"

#include "engine/io/Files.h"
#include "engine/io/Threads.h"

MiniProgram::State MiniProgram::state;

void MiniProgram::GetSystemInfo(Handlers handlers)
{
    MainThread::Post(
        [handlers = std::move(handlers)]
        {
            // The state is read when the queued call runs, so an error set after the request still
            // counts.
            if (state.error.empty() && handlers.success)
                handlers.success(state.info);
            if (!state.error.empty() && handlers.failure)
                handlers.failure(state.error);
            if (handlers.completion)
                handlers.completion(state.error);
        });
}

std::string MiniProgram::userDataPath()
{
    return Files::roots().privateFolder;
}
