/* What the libraries of the PC game platforms export, for tests that load it in their place. PcPlatform_Last tells
   what the last call was given. */

#include <stdint.h>
#include <stdio.h>
#include <string.h>

/* Plays the part of two libraries: most calls write their name and arguments as text into one
   shared buffer, which a test reads back through PcPlatform_Last. A recorded call replaces the one
   before it, so a test has to look before it makes the next. Calls that fetch the interface or a
   parameter leave the buffer as it was. */
static char s_last[4096];

const char* PcPlatform_Last(void)
{
    return s_last;
}

/* The launcher. */

int32_t KQ_Start(void)
{
    snprintf(s_last, sizeof s_last, "KQ_Start()");
    /* The launcher's functions return 1 to 4, a different number for each, so that a result shows
       which of them was reached. */
    return 1;
}

int32_t KQ_UserAuthentic(void* window, const char* user)
{
    /* A pointer's value differs between runs, so the text only tells whether there was one. */
    snprintf(s_last, sizeof s_last, "KQ_UserAuthentic(%s, %s)", window ? "window" : "none", user);
    return 2;
}

int32_t KQ_Pay(const char* payment)
{
    snprintf(s_last, sizeof s_last, "KQ_Pay(%s)", payment);
    return 3;
}

int32_t KQ_Isparameter(int32_t number)
{
    snprintf(s_last, sizeof s_last, "KQ_Isparameter(%d)", number);
    return 4;
}

/* The game engine library of the other platform. */

static int s_engine;

int32_t GameEngine_Init_f(const char* key, int32_t type, void* window)
{
    snprintf(s_last, sizeof s_last, "GameEngine_Init_f(%s, %d, %s)", key, type, window ? "window" : "none");
    return 1;
}

void* GameEngine_GetInterface_f(void)
{
    /* The address serves as the handle. Later calls compare what they are given with it and return
       1 if it came back unchanged, otherwise 0. */
    return &s_engine;
}

int32_t GameEngine_Release_f(void* engine)
{
    snprintf(s_last, sizeof s_last, "GameEngine_Release_f()");
    return engine == &s_engine;
}

static int32_t Fill(const char* value, char* buffer, int32_t size)
{
    if (buffer && size > 0)
        snprintf(buffer, size, "%s", value);
    /* The length of the whole value, even if the buffer was null or too small. For
       "uid=36000&skey=s1" and a size of 8, the buffer gets "uid=360" and 17 is returned. */
    return (int32_t)strlen(value);
}

int32_t IGetGameParam_f(void* engine, char* buffer, int32_t size)
{
    (void)engine;
    return Fill("uid=36000&skey=s1", buffer, size);
}

int32_t IGetGameParamByKey_f(void* engine, const char* key, char* buffer, int32_t size)
{
    char value[256];
    (void)engine;
    snprintf(value, sizeof value, "value of %s", key);
    return Fill(value, buffer, size);
}

int32_t BShowIapPayWnd_f(void* engine, const char* user, const char* server, const char* amount)
{
    snprintf(s_last, sizeof s_last, "BShowIapPayWnd_f(%s, %s, %s)", user, server, amount);
    return engine == &s_engine;
}

int32_t BShowMiniPayWnd_f(void* engine, const char* user, const char* server, const char* amount, const char* role,
                          const char* product, const char* extra, const char* key)
{
    snprintf(s_last, sizeof s_last, "BShowMiniPayWnd_f(%s, %s, %s, %s, %s, %s, %s)", user, server, amount, role,
             product, extra, key);
    return engine == &s_engine;
}

int32_t BSetPayWndSize_f(void* engine, int32_t width, int32_t height)
{
    snprintf(s_last, sizeof s_last, "BSetPayWndSize_f(%d, %d)", width, height);
    return engine == &s_engine;
}
