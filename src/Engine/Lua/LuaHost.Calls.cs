using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

// Calls into scripts, with their time limit and their errors.
unsafe partial class LuaHost
{
    /// <summary>Limit for nested calls between the game and scripts. The thread's stack could hold more.</summary>
    private const int MaxCallDepth = 16;

    /// <summary>
    /// In milliseconds. If a function of the game takes longer than the first value, such as building a screen on a slow machine,
    /// the script's deadline is extended. Once the extensions exceed the second value there are no more, in case a script calls
    /// such functions in a loop.
    /// </summary>
    private const long LongOperation = 50, MaxExtensionMs = 8000;

    private const int MaxMessageLength = 4000;

    /// <summary>
    /// Limits in bytes for data that a script passes to the game: for one string or list, and for all within one call. The game copies such
    /// data, and may keep it.
    /// </summary>
    private const int MaxTransferItemBytes = 16 << 20, MaxTransferBytes = 64 << 20;

    /// <summary>Limits for what a proposal would store if the player agrees: characters of a text, and bytes of a record.</summary>
    private const int MaxStoredTextLength = 256, MaxRetainedBytes = 64 << 10;

    /// <summary>
    /// Seconds over which the time of a mod's calls is added up. A single slow call does no harm, but a mod whose calls are always slow
    /// leaves the game no time.
    /// </summary>
    public const double TimeQuotaWindow = 10;

    /// <summary>For each mod the start of the current window, and the time used since, in ticks of the stopwatch.</summary>
    private readonly Dictionary<string, (long Since, long Taken)> _timeUsed = [];

    private int _depth;
    private long _turnBegan;
    private bool _wasLate;

    /// <summary>When the game last took over from a script, on the system's clock. Invalid while a script itself runs.</summary>
    private long _leftScriptAt = long.MaxValue;
    private long _extendedMs;

    private int _transferredBytes;

    /// <summary>
    /// Calls the function below its arguments on the stack. Function and arguments are replaced by the results, or removed if the call
    /// fails. Failures are reported for the owner, unless the script is suspended, or an outer call still has to end for the same reason.
    /// </summary>
    /// <param name="owner">Null for functions of the sandbox.</param>
    internal bool Call(int arguments, int results, LuaOwner? owner, [NotNullWhen(false)] out string? failure)
    {
        int function = lua_gettop(L) - arguments;
        if (owner is { IsSuspended: true })
        {
            lua_settop(L, function - 1);
            failure = "the script rests";
            return false;
        }

        lua_rawgeti(L, Registry, _errorHandler);
        lua_rotate(L, function, 1);

        if (_depth >= MaxCallDepth)
        {
            lua_settop(L, function - 1);
            failure = "scripts and game call each other too deeply";
            Report(owner, failure);
            return false;
        }

        if (_depth > 0)
            ExtendDeadline();
        else
            BeginTurn();

        bool wasScript = _budget->IsScript;
        int status;
        using (new LuaOwner.Scope(owner ?? LuaOwner.Current))
        {
            _depth++;
            _budget->IsScript = true;
            status = lua_pcallk(L, arguments, results, function, 0, 0);
            _budget->IsScript = wasScript;
            _depth--;
            if (_leftScriptAt != long.MaxValue)
                _leftScriptAt = Environment.TickCount64;   // the game runs again from here on
        }

        if (_depth == 0 && owner is not null)
            CheckTimeQuota(owner);

        if (status == Ok)
        {
            lua_rotate(L, function, -1);
            lua_settop(L, -2);
            failure = null;
            owner?.Succeeded();
            return true;
        }

        failure = lua_type(L, -1) == Kind.Text ? TextAt(-1) : "an error without a text";
        lua_settop(L, function - 1);

        if (_depth == 0 || !_wasLate)
            Report(owner, failure, isFatal: _wasLate || status == OutOfMemory);
        return false;
    }

    /// <summary>Must be called before the game copies data of a script.</summary>
    /// <exception cref="LuaException">The script has passed too much within one call.</exception>
    internal void ChargeTransfer(int bytes)
    {
        if (_depth == 0)
            _transferredBytes = 0;   // no script is running: the game reads for itself
        if (bytes > MaxTransferItemBytes || bytes > MaxTransferBytes - _transferredBytes)
            throw new LuaException("too much text, or too many items, for the game to take at once");
        _transferredBytes += bytes;
    }

    /// <summary>Proposes a change of something of the player's. It takes effect once the player agrees.</summary>
    /// <inheritdoc cref="AsksPlayerAttribute"/>
    /// <exception cref="LuaException">The value would be stored, and is too long for that.</exception>
    internal void Propose(string what, object?[] given, Action change)
    {
        if (Array.Exists(given, static value =>
            value is string text ? text.Length > MaxStoredTextLength : LuaClass.IsCopied(value?.GetType()) && RecordJson.WriteBytes(value!).Length > MaxRetainedBytes))
            throw new LuaException("that is too much to keep");
        Proposed?.Invoke(what, change);
    }

    internal void Report(LuaOwner? owner, string message, bool isFatal = false)
    {
        if (owner is null)
            return;
        Failed?.Invoke(owner, Shorten(message));
        if (!owner.HasFailed(isFatal))
            return;

        Failed?.Invoke(owner, "the script is switched off");
        SwitchedOff?.Invoke(owner);
    }

    /// <summary>Messages are shown in a list, which a text of megabytes would freeze.</summary>
    private static string Shorten(string message) => message.Length <= MaxMessageLength ? message : message[..MaxMessageLength] + "…";

    private void CheckTimeQuota(LuaOwner owner)
    {
        long now = Stopwatch.GetTimestamp();
        (long since, long taken) = _timeUsed.GetValueOrDefault(owner.Mod, (_turnBegan, 0));
        if (now - since > TimeQuotaWindow * Stopwatch.Frequency)
            (since, taken) = (_turnBegan, 0);

        taken += now - _turnBegan - _extendedMs * Stopwatch.Frequency / 1000;
        _timeUsed[owner.Mod] = (since, taken);
        if (taken > SecondsPerWindow * Stopwatch.Frequency)
            Report(owner, "the mod takes most of the game's time", isFatal: true);
    }

    private void BeginTurn()
    {
        _turnBegan = Stopwatch.GetTimestamp();
        _wasLate = false;
        _extendedMs = 0;
        _transferredBytes = 0;
        _budget->Deadline = Stopwatch.GetTimestamp() + (long)(SecondsPerCall * Stopwatch.Frequency);
        _budget->CheckDeadline(L);   // the last call may have exceeded its time
    }

    /// <summary>Extends the deadline by the time that a long function of the game took, when it returns or calls a script itself.</summary>
    private void ExtendDeadline()
    {
        long now = Environment.TickCount64, spent = now - _leftScriptAt;
        if (spent <= LongOperation)
            return;
        if (_extendedMs > MaxExtensionMs)
        {
            _budget->CheckDeadline(L);   // the hook would check only after a few more calls, which can take a minute
            return;
        }

        _extendedMs += spent;
        _leftScriptAt = now;
        _budget->Deadline += spent * Stopwatch.Frequency / 1000;
    }
}
