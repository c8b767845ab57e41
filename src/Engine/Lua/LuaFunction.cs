using System.Linq.Expressions;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>A Lua function that C# can call. Each function of a script run has one object here, and one delegate per type.</summary>
public sealed class LuaFunction : LuaReference
{
    private static readonly System.Runtime.CompilerServices.ConditionalWeakTable<System.Delegate, LuaFunction> Scripts = [];

    private readonly Dictionary<Type, System.Delegate> _delegates = [];

    internal LuaFunction(LuaHost host, int reference, LuaOwner? owner) : base(host, reference) => Owner = owner;

    /// <summary>The script run that the function belongs to. The function does nothing once that run has ended.</summary>
    public LuaOwner? Owner { get; }

    public T As<T>() where T : System.Delegate
    {
        if (!_delegates.TryGetValue(typeof(T), out System.Delegate? known))
        {
            _delegates.Add(typeof(T), known = LuaCallback<T>.Create(this));
            Scripts.Add(known, this);
        }
        return (T)known;
    }

    /// <summary>Whether a delegate calls a script.</summary>
    public static bool IsScript(System.Delegate listener) => Scripts.TryGetValue(listener, out _);

    /// <returns>False if the function must not be called any more.</returns>
    internal bool Begin()
    {
        if (Host.IsDisposed || Owner is { HasEnded: true })
            return false;
        Host.CheckThread();
        lua_checkstack(Host.L, 20);
        Push(Host);
        return true;
    }

    internal void Finish(int arguments) => Host.Call(arguments, 0, Owner, out _);

    internal T? Finish<T>(int arguments)
    {
        if (!Host.Call(arguments, 1, Owner, out _))
            return default;
        int at = lua_gettop(Host.L), top = at - 1;
        try
        {
            return LuaValue<T>.Read(Host, ref at);
        }
        catch (LuaException e)
        {
            Host.Report(Owner, e.Message);
            return default;
        }
        finally
        {
            lua_settop(Host.L, top);
        }
    }
}

/// <summary>Compiles delegates of one type that call a Lua function.</summary>
internal static class LuaCallback<T> where T : System.Delegate
{
    public static readonly Func<LuaFunction, T> Create = Compile();

    private static Func<LuaFunction, T> Compile()
    {
        System.Reflection.MethodInfo invoke = typeof(T).GetMethod("Invoke")!;
        ParameterExpression function = Expression.Parameter(typeof(LuaFunction), "function");
        ParameterExpression[] arguments = [.. invoke.GetParameters().Select(static p => Expression.Parameter(p.ParameterType, p.Name))];
        Expression host = Expression.Property(function, nameof(LuaReference.Host));

        var pushes = arguments.Select(argument =>
            (Expression)Expression.Invoke(Expression.Field(null, LuaValues.ConverterOf(argument.Type), nameof(LuaValue<>.Push)), host, argument));
        Type[]? result = invoke.ReturnType == typeof(void) ? null : [invoke.ReturnType];
        Expression finish = Expression.Call(function, nameof(LuaFunction.Finish), result, Expression.Constant(arguments.Length));

        Expression call = Expression.Condition(
            Expression.Call(function, nameof(LuaFunction.Begin), null),
            Expression.Block([.. pushes, finish]),
            Expression.Default(invoke.ReturnType),
            invoke.ReturnType);
        return Expression.Lambda<Func<LuaFunction, T>>(Expression.Lambda<T>(call, arguments), function).Compile();
    }
}
