using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>The memory that drivers and native libraries take from the C library.</summary>
internal static class NativeHeap
{
    /// <summary>
    /// Gives the system back what they have freed. On Linux the C library keeps it between the pieces that are still in use: with a
    /// driver that draws on the processor, a few hundred megabytes after ten battles. It takes some milliseconds.
    /// </summary>
    public static void Trim()
    {
        // Other C libraries than GNU's have no such function, and no such habit.
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libc.so.6", out nint library) && NativeLibrary.TryGetExport(library, "malloc_trim", out nint trim))
        {
            unsafe
            {
                ((delegate* unmanaged[Cdecl]<nuint, int>)trim)(0);
            }
        }
    }
}
