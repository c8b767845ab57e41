using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>
/// A Lua table that C# can use. A table with a role in the game, such as a mode or the drive of a vehicle, is called by method names;
/// missing methods are skipped.
/// </summary>
public sealed class LuaTable : LuaReference
{
    internal LuaTable(LuaHost host, int reference) : base(host, reference) { }

    /// <summary>The run that is responsible for calls on this table. Once it has ended, nothing is called any more.</summary>
    public LuaOwner? Owner { get; set; }

    /// <summary>Reads a field, including inherited ones.</summary>
    /// <exception cref="LuaException">The value has another type.</exception>
    public T? Get<T>(string name)
    {
        if (Host.IsDisposed)
            return default;

        int top = lua_gettop(Host.L);
        try
        {
            Find(name);
            int at = top + 1;
            return lua_type(Host.L, at) == Kind.Nil ? default : LuaValue<T>.Read(Host, ref at);
        }
        finally
        {
            lua_settop(Host.L, top);
        }
    }

    public void Set<T>(string name, T value)
    {
        if (Host.IsDisposed)
            return;
        Push(Host);
        Host.PushText(name);
        LuaValue<T>.Push(Host, value);
        lua_rawset(Host.L, -3);
        lua_settop(Host.L, -2);
    }

    /// <summary>Calls a method with the table itself as first argument.</summary>
    /// <returns>False if the method has failed, or the script is suspended. True if the script has no such method.</returns>
    public bool Call(string method) => !Begin(method) || Finish(1, 0);

    /// <inheritdoc cref="Call(string)"/>
    public bool Call<T>(string method, T argument)
    {
        if (!Begin(method))
            return true;
        LuaValue<T>.Push(Host, argument);
        return Finish(2, 0);
    }

    /// <summary>Calls a method and returns its result.</summary>
    /// <param name="otherwise">Returned if there is no result of this type.</param>
    public TResult Ask<TResult>(string method, TResult otherwise) => Begin(method) && Finish(1, 1) ? Answer(otherwise) : otherwise;

    /// <inheritdoc cref="Ask{TResult}(string, TResult)"/>
    public TResult Ask<T, TResult>(string method, T argument, TResult otherwise)
    {
        if (!Begin(method))
            return otherwise;
        LuaValue<T>.Push(Host, argument);
        return Finish(2, 1) ? Answer(otherwise) : otherwise;
    }

    /// <inheritdoc cref="Ask{TResult}(string, TResult)"/>
    public TResult Ask<T1, T2, T3, TResult>(string method, T1 first, T2 second, T3 third, TResult otherwise)
    {
        if (!Begin(method))
            return otherwise;
        LuaValue<T1>.Push(Host, first);
        LuaValue<T2>.Push(Host, second);
        LuaValue<T3>.Push(Host, third);
        return Finish(4, 1) ? Answer(otherwise) : otherwise;
    }

    private TResult Answer<TResult>(TResult otherwise)
    {
        int at = lua_gettop(Host.L), top = at - 1;
        try
        {
            return lua_type(Host.L, at) == Kind.Nil ? otherwise : LuaValue<TResult>.Read(Host, ref at);
        }
        catch (LuaException e)
        {
            Host.Report(Owner, e.Message);
            return otherwise;
        }
        finally
        {
            lua_settop(Host.L, top);
        }
    }

    private bool Begin(string method)
    {
        if (Host.IsDisposed || Owner is { HasEnded: true })
            return false;
        Host.CheckThread();
        lua_checkstack(Host.L, 20);
        Find(method);
        if (lua_type(Host.L, -1) == Kind.Function)
        {
            Push(Host);
            return true;
        }
        lua_settop(Host.L, -2);
        return false;
    }

    private bool Finish(int arguments, int results) => Host.Call(arguments, results, Owner, out _);

    /// <summary>Pushes a field. Searches the tables that this one inherits from, without running any code of the script.</summary>
    private void Find(string name)
    {
        nint l = Host.L;
        Push(Host);
        for (int depth = 0; depth < 10; depth++)
        {
            Host.PushKey(name);
            if (lua_rawget(l, -2) != Kind.Nil)
            {
                lua_rotate(l, -2, 1);
                lua_settop(l, -2);
                return;
            }
            lua_settop(l, -2);
            if (lua_getmetatable(l, -1) == 0)
                break;
            Host.PushKey("__index");
            Kind parent = lua_rawget(l, -2);
            lua_rotate(l, -3, 1);
            lua_settop(l, -3);
            if (parent != Kind.Table)
                break;
        }
        lua_settop(l, -2);
        lua_pushnil(l);
    }
}
