#pragma once

namespace lua
{

/// Bounds the memory of the program, since scripts can take any amount outside their own. What an operation that they call
/// wants beyond the limit becomes their error, and the program itself goes on with a reserve.
class MemoryLimit
{
public:
    /// Once, at the start of the program.
    static void Set();
    /// Once a frame.
    static void Tick();

    /// While an operation runs that a script has called, the reserve is closed.
    class Operation
    {
    public:
        Operation()
        {
            if (s_isShort) [[unlikely]]
                m_hasClosed = Close();
        }
        ~Operation()
        {
            if (m_hasClosed) [[unlikely]]
                Open();
        }
        Operation(const Operation&) = delete;

    private:
        bool m_hasClosed = false;
    };

private:
    static bool Close(); ///< false if it is closed already
    static void Open();

    static bool s_isShort; ///< the limit was met, and there is not much more room yet
};

} // namespace lua
