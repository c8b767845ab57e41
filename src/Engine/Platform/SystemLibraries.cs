using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>System libraries that the game needs on Linux and cannot include.</summary>
public static class SystemLibraries
{
    private const string Ssl = "libssl.so.3";

    /// <summary>
    /// One library of each row must exist; the packages are those of the first one. The first row is needed even without a window.
    /// </summary>
    private static readonly (string[] Files, string Debian, string Fedora)[] Needed =
    [
        (["libfontconfig.so.1"], "libfontconfig1", "fontconfig"),
        (["libX11.so.6", "libwayland-client.so.0"], "libx11-6", "libX11"),
        (["libGL.so.1", "libEGL.so.1"], "libgl1", "mesa-libGL"),

        // Fedora's package name differs between versions, but the package is found by this file.
        ([Ssl], "libssl3", "\"libssl.so.3()(64bit)\"")
    ];

    /// <summary>
    /// One line on which libraries are missing and how to install them, or null. It also names those for a window, so that
    /// nobody has to install twice.
    /// </summary>
    public static string? DescribeMissing(bool hasWindow = true)
    {
        if (!OperatingSystem.IsLinux())
            return null;

        var missing = Needed.Where(static library => !library.Files.Any(IsThere)).ToList();
        return missing.Count == 0 || !hasWindow && missing[0] != Needed[0] ? null :
            $"The system lacks {string.Join(", ", missing.Select(static library => library.Files[0]))}. " +
            $"Install what is missing with 'sudo apt install {string.Join(' ', missing.Select(static library => library.Debian))}' " +
            $"or 'sudo dnf install {string.Join(' ', missing.Select(static library => library.Fedora))}'.";
    }

    // Let .NET look for OpenSSL, since each version of .NET supports other versions of it.
    private static bool IsThere(string file) => file == Ssl ? CryptoNative_OpenSslAvailable() != 0 : NativeLibrary.TryLoad(file, out _);

    [DllImport("libSystem.Security.Cryptography.Native.OpenSsl")]
    private static extern int CryptoNative_OpenSslAvailable();
}
