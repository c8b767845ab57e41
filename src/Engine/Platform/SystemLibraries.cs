using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>What the game needs of a Linux system and cannot bring along. Windows has all of it.</summary>
public static class SystemLibraries
{
    private const string Ssl = "libssl.so.3";

    /// <summary>One library of each row has to be there; the packages are those of its first. Without a window only the first row is needed.</summary>
    private static readonly (string[] Files, string Debian, string Fedora)[] Needed =
    [
        (["libfontconfig.so.1"], "libfontconfig1", "fontconfig"),
        (["libX11.so.6", "libwayland-client.so.0"], "libx11-6", "libX11"),
        (["libGL.so.1", "libEGL.so.1"], "libgl1", "mesa-libGL"),

        // Fedora calls their package otherwise in each version, but finds it by the file.
        ([Ssl], "libssl3", "\"libssl.so.3()(64bit)\"")
    ];

    /// <summary>One line on what is missing and how to get it, or null. It names what a window needs in any case, so that nobody is asked twice.</summary>
    public static string? DescribeMissing(bool hasWindow = true)
    {
        if (!OperatingSystem.IsLinux())
            return null;

        var missing = Needed.Where(static library => !library.Files.Any(IsThere)).ToList();
        return missing.Count == 0 || !hasWindow && missing[0] != Needed[0] ? null :
            $"The system lacks {string.Join(", ", missing.Select(static library => library.Files[0]))}. " +
            $"Install what is missing with 'sudo apt install {string.Join(' ', missing.Select(static library => library.Debian))}' or 'sudo dnf install {string.Join(' ', missing.Select(static library => library.Fedora))}'.";
    }

    // Which versions of OpenSSL will do depends on the .NET that runs.
    private static bool IsThere(string file) => file == Ssl ? CryptoNative_OpenSslAvailable() != 0 : NativeLibrary.TryLoad(file, out _);

    [DllImport("libSystem.Security.Cryptography.Native.OpenSsl")]
    private static extern int CryptoNative_OpenSslAvailable();
}
