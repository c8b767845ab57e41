using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>Source of a module: its text, its name in error messages, and the globals of its mod.</summary>
public sealed record LuaSource(byte[] Text, string ChunkName, LuaGlobals? Globals);

/// <summary>
/// Sandbox for untrusted Lua scripts. All of them share one interpreter, but mods have globals of their own above the common
/// ones, which they cannot replace. Scripts have no access to files, processes or binary code; sandbox.lua defines what they can
/// use. A script that takes too long, or fails ten times in a row, is switched off. All scripts share 512 MB: when they are
/// used up, a script that asks for more fails.
/// </summary>
/// <remarks>
/// The game's classes are reached through <see cref="LuaApiAttribute"/>. An error in C# becomes one of the script, told with file and line.
/// An out parameter is a further result, a task takes a callback as last argument, lists and dictionaries are copied to tables and back, and
/// where a vector is expected its numbers will do.
/// </remarks>
public sealed unsafe partial class LuaHost : IDisposable
{
    [ThreadStatic] private static LuaHost? _ofThread;

    private readonly LuaBudget* _budget;
    private readonly nint _main;
    private readonly GCHandle _self;
    private readonly int _errorHandler;
    private readonly ConcurrentQueue<int> _dropped = new();
    private readonly List<Func<string, LuaSource?>> _loaders = [];
    private readonly int _thread = Environment.CurrentManagedThreadId;

    public LuaHost()
    {
        _budget = (LuaBudget*)NativeMemory.AllocZeroed((nuint)sizeof(LuaBudget));
        _main = L = lua_newstate(&LuaBudget.Allocate, _budget);
        _budget->Running = _main;
        _self = GCHandle.Alloc(this);
        *((nint*)_main - 1) = GCHandle.ToIntPtr(_self);   // the interpreter copies this word to each coroutine
        _ofThread = this;

        OpenLibraries(_main);
        OpenObjects();
        _errorHandler = OpenSandbox();
    }

    /// <summary>Raised when a script has failed or is switched off. The message usually has file, line and the script's stack.</summary>
    public event Action<LuaOwner, string>? Failed;

    /// <summary>Raised when a run of a script has been switched off after a failure.</summary>
    public event Action<LuaOwner>? SwitchedOff;

    /// <summary>Raised when a script prints something.</summary>
    public event Action<string>? Printed;

    /// <summary>
    /// Raised when a script proposes to change something of the player's, with the localization key for what changes, and the
    /// action to run if the player agrees.
    /// </summary>
    public event Action<string, Action>? Proposed;

    /// <summary>Time limit for one call into a script, in seconds. Long functions of the game that it calls extend the time.</summary>
    public double SecondsPerCall { get; init; } = 2;

    /// <summary>
    /// Time that one mod may use within <see cref="TimeQuotaWindow"/>, with all its calls, in seconds of real time. Unlimited by
    /// default: a game that runs faster than real time calls its scripts more often.
    /// </summary>
    public double SecondsPerWindow { get; init; } = double.PositiveInfinity;

    public bool IsDisposed { get; private set; }
    public long UsedMemory => IsDisposed ? 0 : (long)_budget->Used;

    /// <summary>The coroutine whose stack holds arguments and results at the moment.</summary>
    internal nint L { get; private set; }

    internal static LuaHost Of(nint l) => (LuaHost)GCHandle.FromIntPtr(*((nint*)l - 1)).Target!;

    /// <summary>Adds a source of modules. The loaders are called in turn until one returns the required module.</summary>
    public void AddLoader(Func<string, LuaSource?> loader) => _loaders.Add(loader);

    /// <summary>Creates a table of globals, which inherits the common ones.</summary>
    public LuaGlobals CreateGlobals()
    {
        lua_rawgeti(L, Registry, _newGlobals);
        if (!Call(0, 1, null, out string? failure))
            throw new InvalidOperationException(failure);
        return new LuaGlobals(new LuaTable(this, PopReference()));
    }

    /// <summary>A new table that inherits from another one.</summary>
    public LuaTable CreateInstance(LuaTable parent)
    {
        lua_rawgeti(L, Registry, _newInstance);
        parent.Push(this);
        return Call(1, 1, null, out string? failure) ? new LuaTable(this, PopReference()) : throw new LuaException(failure);
    }

    /// <summary>Runs a script once and returns its result.</summary>
    /// <param name="chunkName">Name of the script in error messages.</param>
    /// <param name="globals">Null for the common ones, which the script may then change.</param>
    /// <exception cref="LuaException">The script has a syntax error, fails or is suspended. Errors are also reported to <see cref="Failed"/>.</exception>
    public object? Run(ReadOnlySpan<byte> text, string chunkName, LuaGlobals? globals, LuaOwner owner)
    {
        int top = lua_gettop(L);
        try
        {
            if (Load(text, chunkName, globals) is { } problem)
            {
                Report(owner, problem);
                throw new LuaException(problem);
            }
            if (!Call(0, 1, owner, out string? failure))
                throw new LuaException(failure);
            int at = top + 1;
            return LuaValue<object?>.Read(this, ref at);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    /// <inheritdoc cref="Run(ReadOnlySpan{byte}, string, LuaGlobals, LuaOwner)"/>
    public object? Run(string text, string chunkName, LuaGlobals? globals, LuaOwner owner) =>
        Run(Encoding.UTF8.GetBytes(text), chunkName, globals, owner);

    /// <summary>Seeds the scripts' random numbers, so that a seeded game is reproducible.</summary>
    public void Seed(uint seed) => Run($"math.randomseed({seed})", "seed", null, new LuaOwner("seed"));

    /// <summary>Parses a script without running it.</summary>
    /// <returns>The syntax error with file and line, or null.</returns>
    public string? Check(ReadOnlySpan<byte> text, string chunkName)
    {
        string? problem = Load(text, chunkName, null);
        if (problem is null)
            lua_settop(L, -2);
        return problem;
    }

    /// <summary>Must be called once a frame. Releases references that the .NET garbage collector has found to be unused.</summary>
    public void Tick()
    {
        if (IsDisposed || _dropped.IsEmpty)
            return;
        while (_dropped.TryDequeue(out int reference))
            luaL_unref(L, Registry, reference);

        // The functions behind released references may be collected now, and other functions may get their addresses.
        foreach ((var key, WeakReference<LuaFunction> function) in _functionOf)
        {
            if (!function.TryGetTarget(out _))
                _functionOf.Remove(key);
        }
    }

    /// <summary>Collects all garbage of the scripts at once. Otherwise this happens incrementally.</summary>
    public void CollectGarbage() => lua_gc(L, 2, 0, 0, 0);

    /// <summary>Ends all scripts. Their callbacks that the game still holds do nothing from now on.</summary>
    public void Dispose()
    {
        if (IsDisposed)
            return;
        if (_depth > 0)
            throw new InvalidOperationException("A script cannot end the interpreter that runs it");

        LuaOwner.EndAll();
        IsDisposed = true;
        lua_close(_main);
        _self.Free();
        NativeMemory.Free(_budget);
        if (_ofThread == this)
            _ofThread = null;
    }

    internal void CheckThread()
    {
        if (Environment.CurrentManagedThreadId != _thread)
            throw new InvalidOperationException("Scripts run on the thread that made their interpreter only");
    }

    /// <summary>Pops the value on top of the stack, and keeps it in the registry until <see cref="ReleaseReference"/>.</summary>
    internal int PopReference() => luaL_ref(L, Registry);

    /// <summary>Leaves a reference to the next <see cref="Tick"/> to release. Can be called on any thread.</summary>
    internal void ReleaseReference(int reference) => _dropped.Enqueue(reference);

    /// <summary>Pushes the compiled script as a function, or returns the error.</summary>
    private string? Load(ReadOnlySpan<byte> text, string chunkName, LuaGlobals? globals)
    {
        if (text.StartsWith((ReadOnlySpan<byte>)[0xEF, 0xBB, 0xBF]))
            text = text[3..];

        int status;
        fixed (byte* start = text, name = Encoding.UTF8.GetBytes($"={chunkName}\0"), textOnly = "t\0"u8)
            status = luaL_loadbufferx(L, start is null ? textOnly : start, (nuint)text.Length, name, textOnly);
        if (status != Ok)
        {
            string problem = TextAt(-1);
            lua_settop(L, -2);
            return problem;
        }
        if (globals is not null)
        {
            globals.Table.Push(this);
            lua_setupvalue(L, -2, 1);
        }
        return null;
    }

    internal string TextAt(int index) => Encoding.UTF8.GetString(BytesAt(index));

    /// <summary>The bytes of a string, or of a number converted to one. Valid while the value is on the stack.</summary>
    internal ReadOnlySpan<byte> BytesAt(int index)
    {
        nuint length;
        byte* text = lua_type(L, index) == Kind.Text ? lua_tolstring(L, index, &length) : ConvertToText(L, index, &length);
        return text is null ? throw new LuaException($"argument {index}: text expected") : new ReadOnlySpan<byte>(text, (int)length);
    }

    /// <summary>Must be called regularly during work that the hook cannot interrupt.</summary>
    /// <exception cref="LuaException">The time is up.</exception>
    internal void CheckTime()
    {
        if (!_budget->CheckDeadline(L))
            return;
        _wasLate = true;
        throw new LuaException("the script ran too long");
    }

    /// <summary>Must be called before C# allocates in the interpreter for a script, where the allocation itself must not fail.</summary>
    /// <exception cref="LuaException">There is not enough memory, or the time is up.</exception>
    internal void EnsureMemory(int bytes = 0)
    {
        if (_budget->HasRoom((nuint)bytes))
            return;
        CollectGarbage();
        CheckTime();
        if (!_budget->HasRoom((nuint)bytes))
            throw new LuaException("not enough memory");
    }

    internal void PushText(ReadOnlySpan<char> text)
    {
        int most = Encoding.UTF8.GetMaxByteCount(text.Length);
        byte[]? rented = most <= 512 ? null : System.Buffers.ArrayPool<byte>.Shared.Rent(most);
        Span<byte> bytes = rented ?? stackalloc byte[512];
        int length = Encoding.UTF8.GetBytes(text, bytes);
        fixed (byte* start = bytes)
            lua_pushlstring(L, start, (nuint)length);
        if (rented is not null)
            System.Buffers.ArrayPool<byte>.Shared.Return(rented);
    }
}

/// <summary>A table of globals for one or more scripts.</summary>
public sealed class LuaGlobals
{
    internal LuaGlobals(LuaTable table) => Table = table;

    public LuaTable Table { get; }
}

/// <summary>A script has failed, or cannot be used as requested.</summary>
public sealed class LuaException(string message) : Exception(message);
