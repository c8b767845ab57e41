/*
 * Takes the first of the languages that the system lists by preference, or empty codes if it lists
 * none.
 */
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

public sealed unsafe partial class SdlDisplay
{
    public PlayerLocale Locale
    {
        get
        {
            using SDLPointerArray<SDL_Locale>? wishes = SDL_GetPreferredLocales();
            return wishes is { Count: > 0 }
                ? new PlayerLocale(Text(wishes[0].language), Text(wishes[0].country))
                : new PlayerLocale("", "");
        }
    }

    /// <summary>
    /// A locale may lack a country; its null pointer becomes "".
    /// </summary>
    private static string Text(byte* text) => Marshal.PtrToStringUTF8((nint)text) ?? "";
}
