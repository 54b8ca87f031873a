/*
 * Hands the current activity to a named operation on a plugin's single instance, and turns
 * exceptions into a return value.
 */
#include "client/platform/MobilePlugin.h"

#include "engine/device/Mobile.h"
#include "engine/objects/Log.h"

bool CallPlugin(const char* className, std::string_view operation, const Action<>& onFailure)
{
    try
    {
        const Mobile activity = Mobile::currentActivity();
        // Having no activity doesn't count as a failure, so onFailure isn't raised.
        if (!activity)
            return false;
        Mobile(className).Call<Mobile>("GetInstance").Call(operation, activity);
        return true;
    }
    catch (const std::exception& error)
    {
        Log::Exception(error);
        onFailure.Raise();
        return false;
    }
}
