// Graphics drivers leave some memory behind when they are unloaded, and the leak checker can no longer tell that it is
// theirs. Here they stay.
#ifdef __SANITIZE_ADDRESS__
extern "C" int dlclose(void*)
{
    return 0;
}
#endif
