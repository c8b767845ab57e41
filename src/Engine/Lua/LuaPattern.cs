/*
 * Matches byte strings against Lua patterns by backtracking. MatchAt resets the state and enters
 * Match, which guards the nesting depth around MatchRest. MatchRest walks along plain items in a
 * loop, and goes back through Match wherever a failure of the rest must be answered with another
 * try: at captures and repetitions. Captures are written before the rest is matched and undone if
 * it fails, so after a match GetCapture reads those of the successful path. Steps are counted
 * throughout, and the host's time limit is checked each time enough have added up.
 */
namespace Vantrel.Engine;

/// <summary>
/// Matcher for Lua's patterns, as the language manual describes them. The interpreter's own one can take years over a short
/// pattern and cannot be interrupted; this one checks the time limit.
/// </summary>
internal ref struct LuaPattern(LuaHost host, ReadOnlySpan<byte> text, ReadOnlySpan<byte> pattern)
{
    public const int MaxCaptures = 32;

    /// <summary>
    /// 16384 steps pass between looks at the clock, which keeps the cost of looking small.
    /// </summary>
    private const int StepsPerLook = 1 << 14;
    /// <summary>
    /// Bounds the recursion, and so the use of the C# stack. Captures and repeated items nest, one
    /// level each at their start or end, but long text does not, since repetitions run in loops.
    /// </summary>
    private const int MaxMatchDepth = 200;

    /// <summary>Special values for the length of a capture.</summary>
    private const int Open = -1, Position = -2;

    private readonly ReadOnlySpan<byte> _text = text;
    private readonly ReadOnlySpan<byte> _pattern = pattern;
    /// <summary>
    /// Only entries below CaptureCount are valid; those above may be left from abandoned tries.
    /// </summary>
    private Captures _starts, _lengths;
    /// <summary>
    /// MatchAt does not reset _steps, so that many short attempts at successive positions still
    /// reach the time check.
    /// </summary>
    private int _steps, _depth;

    [System.Runtime.CompilerServices.InlineArray(MaxCaptures)]
    private struct Captures
    {
        private int _first;
    }

    public int CaptureCount { get; private set; }

    /// <summary>Tries to match exactly at this position.</summary>
    /// <returns>End of the match, or -1.</returns>
    public int MatchAt(int start, int patternStart)
    {
        // An exception leaves Match without lowering _depth, so both counters start afresh here.
        CaptureCount = 0;
        _depth = 0;
        return Match(start, patternStart);
    }

    /// <returns>False for a position capture, whose position is <paramref name="start"/>.</returns>
    public readonly bool GetCapture(int index, out int start, out int length)
    {
        // The index counts from 0, the message from 1 as in Lua. The whole match has no entry
        // here.
        if (index >= CaptureCount)
            throw new LuaException($"invalid capture index %{index + 1}");
        (start, length) = (_starts[index], _lengths[index]);
        // A missing closing parenthesis shows only now: "(a" matches "a" with end 1, but its
        // capture is still open.
        return length != Open ? length != Position : throw new LuaException("unfinished capture");
    }

    private int Match(int at, int p)
    {
        if (++_depth > MaxMatchDepth)
            throw new LuaException("pattern too complex");
        int end = MatchRest(at, p);
        _depth--;
        return end;
    }

    /// <summary>
    /// Matches the pattern from p on against the text from at, and returns the end of the match or
    /// -1. A leading '^' has no case here and would be taken as a letter, so anchoring is up to the
    /// caller, who can start behind it.
    /// </summary>
    private int MatchRest(int at, int p)
    {
        while (p < _pattern.Length)
        {
            Count();
            switch (_pattern[p])
            {
                case (byte)'(':
                    // "()" captures no text, only the position, and both its characters are
                    // skipped at once.
                    bool isPosition = p + 1 < _pattern.Length && _pattern[p + 1] == ')';
                    return BeginCapture(at, p + (isPosition ? 2 : 1), isPosition ? Position : Open);
                case (byte)')':
                    return EndCapture(at, p + 1);
                // Only a '$' at the very end is an anchor. Elsewhere it falls through and stands
                // for itself.
                case (byte)'$' when p + 1 == _pattern.Length:
                    return at == _text.Length ? at : -1;
                case (byte)'%' when p + 1 < _pattern.Length && _pattern[p + 1] == 'b':
                    at = MatchBalance(at, p + 2);
                    if (at < 0)
                        return -1;
                    p += 4;
                    continue;
                case (byte)'%' when p + 1 < _pattern.Length && _pattern[p + 1] == 'f':
                    p += 2;
                    if (p >= _pattern.Length || _pattern[p] != '[')
                        throw new LuaException("missing '[' after '%f' in pattern");
                    int setEnd = EndOfClass(p);
                    // Beyond either end of the text a zero byte is assumed. "%f[%a]" matches " ab"
                    // at 1, between the space and the letter, and consumes nothing.
                    byte before = at == 0 ? (byte)0 : _text[at - 1], after = at < _text.Length ? _text[at] : (byte)0;
                    if (IsInSet(before, p, setEnd - 1) || !IsInSet(after, p, setEnd - 1))
                        return -1;
                    p = setEnd;
                    continue;
                case (byte)'%' when p + 1 < _pattern.Length && char.IsAsciiDigit((char)_pattern[p + 1]):
                    // Captures count from 0 here, so %1 gives index 0, and %0 gives -1, which
                    // MatchCaptured rejects.
                    at = MatchCaptured(at, _pattern[p + 1] - '1');
                    if (at < 0)
                        return -1;
                    p += 2;
                    continue;
            }

            int classEnd = EndOfClass(p);
            switch (classEnd < _pattern.Length ? _pattern[classEnd] : 0)
            {
                case '?':
                    // Tries with the letter first. If the rest fails, the loop goes on without it,
                    // at the same depth.
                    if (IsOne(at, p, classEnd) && Match(at + 1, classEnd + 1) is >= 0 and var end)
                        return end;
                    p = classEnd + 1;
                    continue;
                case '+':
                    // The first letter is mandatory: starting behind it, MatchMost cannot give it
                    // back.
                    return IsOne(at, p, classEnd) ? MatchMost(at + 1, p, classEnd) : -1;
                case '*':
                    return MatchMost(at, p, classEnd);
                case '-':
                    return MatchFewest(at, p, classEnd);
            }
            if (!IsOne(at, p, classEnd))
                return -1;
            at++;
            p = classEnd;
        }
        return at;
    }

    /// <summary>
    /// Takes as many letters as possible, then gives them back one by one until the rest matches.
    /// For ".*b" on "abcb", last runs to 4, where 'b' fails, and then 3 succeeds with end 4.
    /// </summary>
    private int MatchMost(int at, int p, int classEnd)
    {
        int last = at;
        while (IsOne(last, p, classEnd))
            last++;
        for (; last >= at; last--)
        {
            int end = Match(last, classEnd + 1);
            if (end >= 0)
                return end;
        }
        return -1;
    }

    /// <summary>
    /// Tries the rest first and takes another letter only when it fails. ".-b" on "abcb" fails at
    /// 0, then ends at 2.
    /// </summary>
    private int MatchFewest(int at, int p, int classEnd)
    {
        while (true)
        {
            int end = Match(at, classEnd + 1);
            if (end >= 0)
                return end;
            if (!IsOne(at, p, classEnd))
                return -1;
            at++;
        }
    }

    private int BeginCapture(int at, int p, int length)
    {
        if (CaptureCount >= MaxCaptures)
            throw new LuaException("too many captures");
        _starts[CaptureCount] = at;
        _lengths[CaptureCount] = length;
        CaptureCount++;
        int end = Match(at, p);
        // Lowering the count is enough to undo the capture, as a later one overwrites the entry.
        if (end < 0)
            CaptureCount--;
        return end;
    }

    private int EndCapture(int at, int p)
    {
        // Closes the innermost open capture: in "(a(b)c)" the first ')' closes index 1, the second
        // index 0.
        int open = CaptureCount - 1;
        while (open >= 0 && _lengths[open] != Open)
            open--;
        if (open < 0)
            throw new LuaException("invalid pattern capture");
        _lengths[open] = at - _starts[open];
        int end = Match(at, p);
        // Opened again, so that an earlier repetition can try another length and close it
        // elsewhere.
        if (end < 0)
            _lengths[open] = Open;
        return end;
    }

    private int MatchBalance(int at, int p)
    {
        if (p + 1 >= _pattern.Length)
            throw new LuaException("missing arguments to '%b'");
        byte open = _pattern[p], close = _pattern[p + 1];
        if (at >= _text.Length || _text[at] != open)
            return -1;

        int depth = 1;
        while (++at < _text.Length)
        {
            Count();
            byte letter = _text[at];
            // Testing the closing letter first lets both delimiters be the same: the second one
            // then ends the match. With "%b()", "(a(b))c" matches up to 6.
            if (letter == close)
            {
                if (--depth == 0)
                    return at + 1;
            }
            else if (letter == open)
                depth++;
        }
        return -1;
    }

    private int MatchCaptured(int at, int index)
    {
        if (index < 0 || index >= CaptureCount || _lengths[index] == Open)
            throw new LuaException($"invalid capture index %{index + 1}");
        int length = _lengths[index];
        // A position capture has no text to compare, so a reference to it fails to match.
        if (length == Position)
            return -1;
        // A long comparison is a single call, so its length is charged here, for the next Count to
        // notice.
        _steps += length / 16;
        return _text.Length - at >= length && _text.Slice(_starts[index], length).SequenceEqual(_text.Slice(at, length)) ? at + length : -1;
    }

    /// <summary>Index after a single character class, such as a letter, %a or a set in brackets.</summary>
    private readonly int EndOfClass(int p)
    {
        byte first = _pattern[p++];
        if (first == '%')
            return p < _pattern.Length ? p + 1 : throw new LuaException("malformed pattern (ends with '%')");
        if (first != '[')
            return p;

        if (p < _pattern.Length && _pattern[p] == '^')
            p++;
        // A closing bracket in the first place stands for itself.
        do
        {
            if (p >= _pattern.Length)
                throw new LuaException("malformed pattern (missing ']')");
            // An escaped letter is skipped with its '%', so "%]" does not close the set. If that
            // runs past the end, the loop goes round once more to report the missing bracket.
            if (_pattern[p++] == '%')
                p++;
        }
        while (p >= _pattern.Length || _pattern[p] != ']');
        return p + 1;
    }

    private bool IsOne(int at, int p, int classEnd)
    {
        Count();
        // Nothing matches past the end, which also stops the loops of repetitions.
        if (at >= _text.Length)
            return false;
        byte letter = _text[at];
        return _pattern[p] switch
        {
            (byte)'.' => true,
            (byte)'%' => IsInClass(letter, _pattern[p + 1]),
            (byte)'[' => IsInSet(letter, p, classEnd - 1),
            byte same => same == letter,
        };
    }

    /// <param name="p">Index of the opening bracket.</param>
    /// <param name="last">Index of the closing bracket.</param>
    private bool IsInSet(byte letter, int p, int last)
    {
        // Sets are searched item by item, so long ones cost more steps.
        _steps += (last - p) / 4;
        // The answer if an item matches; '^' turns it round.
        bool isMeant = true;
        if (_pattern[p + 1] == '^')
        {
            isMeant = false;
            p++;
        }
        while (++p < last)
        {
            if (_pattern[p] == '%')
            {
                if (IsInClass(letter, _pattern[++p]))
                    return isMeant;
            }
            else if (_pattern[p + 1] == '-' && p + 2 < last)
            {
                // A range needs an end before the bracket: in "[a-]" the '-' stands for itself.
                if (_pattern[p] <= letter && letter <= _pattern[p + 2])
                    return isMeant;
                p += 2;
            }
            else if (_pattern[p] == letter)
                return isMeant;
        }
        return !isMeant;
    }

    private static bool IsInClass(byte letter, byte name)
    {
        char c = (char)letter;
        bool isIn;
        // Setting this bit turns a capital into its small letter, so both share a case.
        switch ((char)(name | 0x20))
        {
            // These tests know ASCII only. Bytes from 128 on, as in UTF-8 text, are in none of the
            // small-letter classes, and therefore in all their capital complements.
            case 'a': isIn = char.IsAsciiLetter(c); break;
            case 'c': isIn = c < 32 || c == 127; break;
            case 'd': isIn = char.IsAsciiDigit(c); break;
            case 'g': isIn = c is > ' ' and < (char)127; break;
            case 'l': isIn = char.IsAsciiLetterLower(c); break;
            case 'p': isIn = c is > ' ' and < (char)127 && !char.IsAsciiLetterOrDigit(c); break;
            case 's': isIn = c is ' ' or >= '\t' and <= '\r'; break;
            case 'u': isIn = char.IsAsciiLetterUpper(c); break;
            case 'w': isIn = char.IsAsciiLetterOrDigit(c); break;
            case 'x': isIn = char.IsAsciiHexDigit(c); break;
            // Without a class of that name the character stands for itself, as in "%.".
            default: return name == letter;
        }
        // A capital negates: for %D and '7', isIn is true and so is the test for a capital, which
        // gives false.
        return char.IsAsciiLetter((char)name) ? isIn != char.IsAsciiLetterUpper((char)name) : name == letter;
    }

    /// <summary>
    /// Counts steps of a few nanoseconds each, and checks the time limit now and then. Also to be called for work on the matches.
    /// </summary>
    public void Count(int steps = 1)
    {
        if ((_steps += steps) < StepsPerLook)
            return;
        // Reset first, so the next check comes a full interval later. CheckTime throws when time
        // is up, which abandons the match.
        _steps = 0;
        host.CheckTime();
    }
}
