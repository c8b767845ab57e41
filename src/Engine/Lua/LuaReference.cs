using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>A Lua value that C# keeps alive through the registry.</summary>
public abstract class LuaReference
{
    private readonly int _reference;

    private protected LuaReference(LuaHost host, int reference)
    {
        Host = host;
        _reference = reference;
    }

    ~LuaReference() => Host.ReleaseReference(_reference);

    internal LuaHost Host { get; }

    /// <summary>False once the value's interpreter has been disposed of.</summary>
    public bool IsAlive => !Host.IsDisposed;

    /// <summary>
    /// Pushes the value onto the stack of an interpreter. Pushes nil for another interpreter than its own, or if that has been
    /// disposed of.
    /// </summary>
    internal void Push(LuaHost onto)
    {
        if (onto == Host && IsAlive)
            lua_rawgeti(onto.L, Registry, _reference);
        else
            lua_pushnil(onto.L);
    }
}
