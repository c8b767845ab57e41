using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>Something of a script's that the game holds.</summary>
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

    /// <summary>False once its interpreter has ended.</summary>
    public bool IsAlive => !Host.IsDisposed;

    /// <summary>Puts it onto the stack of an interpreter: nil if that is another one than its own, or if its own has ended.</summary>
    internal void Push(LuaHost onto)
    {
        if (onto == Host && IsAlive)
            lua_rawgeti(onto.L, Registry, _reference);
        else
            lua_pushnil(onto.L);
    }
}
