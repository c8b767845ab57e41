/*
 * Runs the searching and replacing behind Lua's pattern functions, on raw bytes taken from a
 * script's stack. Find, FindNextMatch and Substitute read their arguments by fixed stack index,
 * push their results and return how many they have pushed. Patterns go through a LuaPattern that
 * is tried at one start after another, while Find hands plain text to IndexOf. The end of a match
 * is exclusive and counts from 0, which is the same number as its last position counted from 1, so
 * ends are pushed unchanged.
 */
using System.Buffers;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>Lua's string functions that take patterns. Positions count from 1 in scripts, from 0 in this class.</summary>
internal static unsafe class LuaStringLibrary
{
    private const int MaxStringBytes = 64 << 20;

    /// <summary>
    /// Arguments: text, pattern, start position, whether the pattern is plain text. Returns the position and the captures, or the
    /// captures alone.
    /// </summary>
    public static int Find(LuaHost host, bool isFind)
    {
        ReadOnlySpan<byte> text = host.BytesAt(1), pattern = host.BytesAt(2);
        int from = Place(host, 3, text.Length);
        // A start equal to the length is still tried, because an empty match can lie at the end of
        // the text.
        if (from > text.Length)
            return Nothing(host);

        // A pattern without any of these letters stands for itself, so the plain search gives the
        // same result.
        if (isFind && (lua_toboolean(host.L, 4) != 0 || pattern.IndexOfAny("^$*+?.([%-"u8) < 0))
        {
            int found = IndexOf(host, text, pattern, from);
            if (found < 0)
                return Nothing(host);
            // Two bytes found at index 2 give 3 and 4. An empty pattern found at 0 gives 1 and 0,
            // a range without content.
            lua_pushinteger(host.L, found + 1);
            lua_pushinteger(host.L, found + pattern.Length);
            return 2;
        }

        bool isAnchored = pattern.StartsWith("^"u8);
        var matcher = new LuaPattern(host, text, pattern);
        do
        {
            int end = matcher.MatchAt(from, isAnchored ? 1 : 0);
            // In a do loop, continue still runs the condition, which moves the start on and ends
            // an anchored search after one try.
            if (end < 0)
                continue;
            if (!isFind)
                return PushCaptures(host, ref matcher, text, from, end, isWholeOne: true);
            lua_pushinteger(host.L, from + 1);
            lua_pushinteger(host.L, end);
            return 2 + PushCaptures(host, ref matcher, text, from, end, isWholeOne: false);
        }
        while (++from <= text.Length && !isAnchored);
        return Nothing(host);
    }

    /// <summary>
    /// Finds the next of several matches. Arguments: text, pattern, start position, end of the last match, whether "^" is no
    /// anchor, greatest number of captures. Returns first and last position, and the captures.
    /// </summary>
    public static int FindNextMatch(LuaHost host)
    {
        ReadOnlySpan<byte> text = host.BytesAt(1), pattern = host.BytesAt(2);
        long at = lua_tointegerx(host.L, 3, null) - 1, last = lua_tointegerx(host.L, 4, null) - 1;
        bool isAnchored = lua_toboolean(host.L, 5) == 0 && pattern.StartsWith("^"u8);

        var matcher = new LuaPattern(host, text, pattern);
        for (; at <= text.Length; at++)
        {
            int end = matcher.MatchAt((int)at, isAnchored ? 1 : 0);
            // An empty match right where the last one ended is passed over, or the same place
            // would be found again and again. With 4 given for both positions, at and last are 3,
            // and a match that ends at 3 is refused.
            if (end >= 0 && end != last)
            {
                lua_pushinteger(host.L, at + 1);
                lua_pushinteger(host.L, end);
                return 2 + PushCaptures(host, ref matcher, text, (int)at, end, isWholeOne: true, (int)lua_tointegerx(host.L, 6, null));
            }
            if (isAnchored)
                break;
        }
        return Nothing(host);
    }

    /// <summary>
    /// Arguments: text, pattern, replacement string, greatest number of replacements. Returns the new text and the number of
    /// replacements.
    /// </summary>
    public static int Substitute(LuaHost host)
    {
        ReadOnlySpan<byte> text = host.BytesAt(1), pattern = host.BytesAt(2), replacement = host.BytesAt(3);
        long most = lua_type(host.L, 4) <= Kind.Nil ? long.MaxValue : lua_tointegerx(host.L, 4, null);
        bool isAnchored = pattern.StartsWith("^"u8);

        var matcher = new LuaPattern(host, text, pattern);
        var result = new ArrayBufferWriter<byte>(Math.Max(text.Length, 16));
        int at = 0, last = -1, count = 0;
        // Each round either replaces a match or copies one byte, so it moves on even after an
        // empty match. For "abc", the pattern "x*" and "-", an empty match is replaced at 0, then
        // refused there because end equals last, so "a" is copied. The result is "-a-b-c-" with a
        // count of 4.
        while (count < most)
        {
            int end = matcher.MatchAt(at, isAnchored ? 1 : 0);
            if (end >= 0 && end != last)
            {
                count++;
                AppendReplacement(ref matcher, result, text, replacement, at, end);
                at = last = end;
            }
            else if (at < text.Length)
                Append(ref matcher, result, text.Slice(at++, 1));
            else
                break;
            if (isAnchored)
                break;
        }
        // Keeps what follows the last match, or what the limit has left over. With a limit of 0
        // that is the whole text.
        Append(ref matcher, result, text[at..]);

        Push(host, result.WrittenSpan);
        lua_pushinteger(host.L, count);
        return 2;
    }

    private static void AppendReplacement(ref LuaPattern matcher, ArrayBufferWriter<byte> result, ReadOnlySpan<byte> text,
        ReadOnlySpan<byte> replacement, int start, int end)
    {
        for (int i = 0; i < replacement.Length; i++)
        {
            byte letter = replacement[i];
            if (letter != '%')
            {
                Append(ref matcher, result, [letter]);
                continue;
            }
            // A "%" at the very end yields 0 here, which is no digit and so ends in the exception
            // below.
            letter = ++i < replacement.Length ? replacement[i] : (byte)0;
            if (letter == '%')
                Append(ref matcher, result, [letter]);
            else if (!char.IsAsciiDigit((char)letter))
                throw new LuaException("invalid use of '%' in replacement string");
            else if (letter == '0' || (letter == '1' && matcher.CaptureCount == 0))
                Append(ref matcher, result, text[start..end]);
            else if (matcher.GetCapture(letter - '1', out int from, out int length))
                Append(ref matcher, result, text.Slice(from, length));
            else
                Append(ref matcher, result, System.Text.Encoding.ASCII.GetBytes((from + 1).ToString()));
        }
    }

    /// <summary>
    /// All output of Substitute passes through here, so the size limit and the count of work hold
    /// for it. 160 bytes count as 11 units, an empty part as 1.
    /// </summary>
    private static void Append(ref LuaPattern matcher, ArrayBufferWriter<byte> result, scoped ReadOnlySpan<byte> part)
    {
        // Subtracting cannot overflow as a sum could. The written part never exceeds the limit, so
        // the difference is not negative.
        if (part.Length > MaxStringBytes - result.WrittenCount)
            throw new LuaException("the text would be too long");
        matcher.Count(1 + part.Length / 16);
        result.Write(part);
    }

    /// <summary>
    /// Pushes up to the given number of captures and returns how many. Where GetCapture returns
    /// false, the capture is a position and is pushed as a number from 1. Without captures, the
    /// whole match stands in if isWholeOne is set.
    /// </summary>
    private static int PushCaptures(LuaHost host, ref LuaPattern matcher, ReadOnlySpan<byte> text, int start, int end, bool isWholeOne,
        int most = LuaPattern.MaxCaptures)
    {
        if (lua_checkstack(host.L, LuaPattern.MaxCaptures + 2) == 0)
            throw new LuaException("the script calls too deeply");
        if (matcher.CaptureCount == 0 && isWholeOne)
        {
            Push(host, text[start..end]);
            return 1;
        }
        int count = Math.Min(matcher.CaptureCount, most);
        for (int i = 0; i < count; i++)
        {
            if (matcher.GetCapture(i, out int from, out int length))
                Push(host, text.Slice(from, length));
            else
                lua_pushinteger(host.L, from + 1);
        }
        return count;
    }

    private static void Push(LuaHost host, ReadOnlySpan<byte> part)
    {
        host.EnsureMemory(part.Length);
        byte none;
        // Fixing an empty span gives a null pointer, so the address of a local byte is passed with
        // length 0 instead.
        fixed (byte* start = part)
            lua_pushlstring(host.L, start is null ? &none : start, (nuint)part.Length);
    }

    /// <summary>Plain search like the interpreter's own, but with the time limit.</summary>
    private static int IndexOf(LuaHost host, ReadOnlySpan<byte> text, ReadOnlySpan<byte> part, int from)
    {
        if (part.IsEmpty)
            return from;
        long compared = 0;
        // Only starts where the whole part still fits are searched. If the part is longer than the
        // text, last is negative and the loop does not run. For "ab" in "aab", the first "a"
        // shares one byte with the part, the search moves on by one, and 1 is returned.
        for (int last = text.Length - part.Length; from <= last; from++)
        {
            int next = text[from..(last + 1)].IndexOf(part[0]);
            if (next < 0)
                return -1;
            from += next;
            int same = text[from..].CommonPrefixLength(part);
            if (same == part.Length)
                return from;
            compared += same + 1;
            // Asks for the time only after about a million compared bytes, so that short searches
            // do not pay for it.
            if (compared > 1 << 20)
            {
                compared = 0;
                host.CheckTime();
            }
        }
        return -1;
    }

    /// <summary>Converts a start position of a script; negative ones count from the end.</summary>
    private static int Place(LuaHost host, int index, int length)
    {
        long place = lua_type(host.L, index) <= Kind.Nil ? 1 : lua_tointegerx(host.L, index, null);
        if (place < 0)
            place = Math.Max(length + place + 1, 1);
        // With a length of 5, -2 becomes 4 and then index 3, while 0 and -9 both become 0. Starts
        // beyond the end are cut to length + 1, which Find recognises as out of range; the long
        // arithmetic keeps huge script numbers from wrapping.
        return (int)Math.Min(Math.Max(place, 1) - 1, length + 1L);
    }

    private static int Nothing(LuaHost host)
    {
        lua_pushnil(host.L);
        return 1;
    }
}
