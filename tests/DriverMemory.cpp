// For programs that draw: the graphics driver leaves memory behind that is not ours, so the sanitizer reports no leaks.
extern "C" const char* __asan_default_options()
{
    return "detect_leaks=0";
}
