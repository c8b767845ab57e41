using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>The C library's heap, which drivers and native libraries use.</summary>
internal static class NativeHeap
{
    /// <summary>
    /// On Linux, returns free memory to the system. The C library keeps free blocks between those in use: with a software
    /// renderer, a few hundred megabytes after ten battles. Takes some milliseconds.
    /// </summary>
    public static void Trim()
    {
        // Only GNU's C library has this function, and needs it.
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libc.so.6", out nint library) && NativeLibrary.TryGetExport(library, "malloc_trim", out nint trim))
        {
            unsafe
            {
                ((delegate* unmanaged[Cdecl]<nuint, int>)trim)(0);
            }
        }
    }
}
