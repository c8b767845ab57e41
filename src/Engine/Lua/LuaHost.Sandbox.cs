using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>A function for scripts. The arguments are on the stack from 1 on. It pushes its results and returns their number.</summary>
internal delegate int HostFunction(LuaHost host);

// The host's functions for sandbox.lua, and the entry for calls from scripts to C#.
unsafe partial class LuaHost
{
    /// <summary>First result of a host function that has failed; the error message follows. Scripts never see it.</summary>
    private static readonly void* FailedMark = NativeMemory.Alloc(1);

    private readonly List<(string Name, HostFunction Function, bool IsOfGame)> _functions = [];

    private int _common, _newGlobals, _newObjects, _newClass, _newInstance;

    /// <summary>Builds the sandbox with sandbox.lua and vectors.lua.</summary>
    /// <returns>Registry reference of the error handler.</returns>
    private int OpenSandbox()
    {
        lua_createtable(L, 0, 16);
        AddField("FAILED", () => lua_pushlightuserdata(L, FailedMark));
        AddField("INSTRUCTIONS", () => lua_pushinteger(L, LuaBudget.InstructionsPerCheck));
        AddField("look", () => lua_pushcclosure(L, &Look, 0));
        AddField("isLate", () => lua_pushcclosure(L, &IsLate, 0));
        AddField("switch", () => lua_pushcclosure(L, &Switch, 0));
        AddField("release", () => lua_pushcclosure(L, &Release, 0));
        AddFunction("print", static host => host.Print());
        AddFunction("compile", static host => host.Compile(), "load");
        AddFunction("findModule", static host => host.FindModule(), "require");
        AddFunction("bind", static host => host.Bind(), "");
        AddFunction("describe", static host => host.Describe());
        AddFunction("find", static host => LuaStringLibrary.Find(host, isFind: true));
        AddFunction("match", static host => LuaStringLibrary.Find(host, isFind: false));
        AddFunction("step", LuaStringLibrary.FindNextMatch, "");
        AddFunction("substitute", LuaStringLibrary.Substitute, "gsub");

        RunResource("sandbox.lua", arguments: 1, results: 7);
        int freeze = PopReference();
        _newInstance = PopReference();
        _newClass = PopReference();
        _newObjects = PopReference();
        _newGlobals = PopReference();
        _common = PopReference();
        int errorHandler = PopReference();

        lua_rawgeti(L, Registry, _common);
        lua_rawgeti(L, Registry, freeze);
        RunResource("vectors.lua", arguments: 2, results: 4);
        ColorMeta = PopReference();
        QuaternionMeta = PopReference();
        Vector3Meta = PopReference();
        Vector2Meta = PopReference();

        // Scripts without globals of their own use the common ones.
        lua_rawgeti(L, Registry, _common);
        lua_rawseti(L, Registry, RegistryGlobals);
        return errorHandler;

        void AddField(string name, Action push)
        {
            PushText(name);
            push();
            lua_rawset(L, -3);
        }

        // "called" is the name of the function in error messages.
        void AddFunction(string name, HostFunction function, string? called = null) => AddField(name, () => PushFunction(called ?? name, function));
    }

    /// <summary>Runs one of our embedded scripts, whose arguments are on the stack.</summary>
    private void RunResource(string name, int arguments, int results)
    {
        using Stream stream = typeof(LuaHost).Assembly.GetManifestResourceStream(name)!;
        var text = new byte[stream.Length];
        stream.ReadExactly(text);
        if (Load(text, name, null) is { } problem)
            throw new InvalidOperationException(problem);
        lua_rotate(L, -arguments - 1, 1);
        if (lua_pcallk(L, arguments, results, 0, 0, 0) != Ok)
            throw new InvalidOperationException(TextAt(-1));
    }

    /// <param name="name">Prefix of error messages; may be empty.</param>
    /// <param name="isOfGame">Long calls of the function can extend the script's time limit.</param>
    internal void PushFunction(string name, HostFunction function, bool isOfGame = false)
    {
        lua_pushinteger(L, _functions.Count);
        _functions.Add((name, function, isOfGame));
        lua_pushcclosure(L, &Enter, 1);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Enter(nint l)
    {
        LuaHost host = Of(l);
        nint before = host.L;
        host.L = l;
        bool wasScript = host._budget->IsScript;
        host._budget->IsScript = false;
        (string name, HostFunction function, bool isOfGame) = host._functions[(int)lua_tointegerx(l, Upvalue(1), null)];
        long leftBefore = host._leftScriptAt;
        host._leftScriptAt = isOfGame ? Environment.TickCount64 : long.MaxValue;
        try
        {
            host.EnsureMemory();
            return function(host);
        }
        catch (Exception e)
        {
            lua_settop(l, 0);
            lua_pushlightuserdata(l, FailedMark);
            string caller = name.Length > 0 ? $"{name}: " : "";
            host.PushText(e is LuaException ? caller + e.Message : $"{caller}{e.GetType().Name}: {e.Message}");
            return 2;
        }
        finally
        {
            host.ExtendDeadline();
            host._leftScriptAt = leftBefore;
            host._budget->IsScript = wasScript;
            host.L = before;
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Look(nint l)
    {
        LuaHost host = Of(l);
        bool isLate = host._budget->CheckDeadline(l);
        host._wasLate |= isLate;
        lua_pushboolean(l, isLate ? 1 : 0);
        return 1;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int IsLate(nint l)
    {
        lua_pushboolean(l, Of(l)._budget->IsLate ? 1 : 0);
        return 1;
    }

    /// <summary>Notes which coroutine runs now, and checks the time. Called when another one takes over.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static int Switch(nint l)
    {
        LuaBudget* budget = Of(l)._budget;
        budget->Running = lua_tothread(l, 1);
        budget->CheckDeadline(budget->Running);
        return 0;
    }

    private int Print()
    {
        Printed?.Invoke(Shorten($"{LuaOwner.Current?.Mod}: {TextAt(1)}"));
        return 0;
    }

    /// <summary>Arguments: text, name, globals. Returns a function, or nil and the error.</summary>
    private int Compile()
    {
        if (lua_type(L, 1) != Kind.Text || lua_type(L, 2) != Kind.Text)
            throw new LuaException("text and name expected");
        if (lua_rawlen(L, 1) > MaxScriptBytes)
            throw new LuaException("the script is too long");

        nuint length;
        byte* text = lua_tolstring(L, 1, &length);
        if (Load(new ReadOnlySpan<byte>(text, (int)length), TextAt(2).TrimStart('=', '@'), null) is { } problem)
        {
            lua_pushnil(L);
            PushText(problem);
            return 2;
        }
        lua_pushvalue(L, 3);
        lua_setupvalue(L, -2, 1);
        return 1;
    }

    /// <summary>Limit on the length of what a script loads, since no time limit covers parsing.</summary>
    private const int MaxScriptBytes = 4 << 20;

    private int FindModule()
    {
        string name = TextAt(1);
        foreach (Func<string, LuaSource?> loader in _loaders)
        {
            if (loader(name) is not { } source)
                continue;
            if (source.Text.Length > MaxScriptBytes)
                throw new LuaException($"{source.ChunkName} is too long");
            return Load(source.Text, source.ChunkName, source.Globals) is { } problem ? throw new LuaException(problem) : 1;
        }
        throw new LuaException($"no mod has a module '{name}'");
    }
}
