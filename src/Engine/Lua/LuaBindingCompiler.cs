/*
 * Builds, for a .NET member, a function that reads its arguments from the interpreter, uses the
 * member, pushes the results and returns their number. Methods, Create, Getter and Setter are the
 * entry points; each assembles expression steps, and Finish wraps these in a lambda and compiles
 * it. Reading and pushing go through the converter that LuaValues names for each type. The
 * generated steps share the Host parameter and the At variable, so the order of the steps decides
 * which argument each one reads.
 */
using System.Linq.Expressions;
using System.Reflection;
using static System.Linq.Expressions.Expression;

namespace Vantrel.Engine;

/// <summary>Compiles the game's methods, properties and fields to functions for the interpreter, by expression trees.</summary>
internal static class LuaBindingCompiler
{
    private static readonly ParameterExpression Host = Parameter(typeof(LuaHost), "host");
    /// <summary>
    /// Position of the next argument. Finish sets it to 1 once, and the steps never add to it
    /// themselves; moving on is left to the calls that receive it.
    /// </summary>
    private static readonly ParameterExpression At = Variable(typeof(int), "at");
    private static readonly NullabilityInfoContext Nullability = new();

    /// <summary>
    /// A single overload is compiled at once and called without a check of fit. With several, the
    /// order of the list matters, because the first one that fits is called.
    /// </summary>
    public static HostFunction Methods(IReadOnlyList<MethodBase> overloads)
    {
        if (overloads.Count == 1)
            return Method(overloads[0]);

        (ParameterInfo[] Parameters, bool HasSelf, Lazy<HostFunction> Function)[] candidates =
            [.. overloads.Select(static method => (method.GetParameters(), !method.IsStatic && !method.IsConstructor, new Lazy<HostFunction>(() => Method(method))))];
        return host =>
        {
            foreach ((ParameterInfo[] parameters, bool hasSelf, Lazy<HostFunction> function) in candidates)
            {
                // With an instance at position 1, the parameters start at position 2. Only an
                // overload that fits is compiled, on its first call.
                if (LuaValues.Fits(host, parameters, hasSelf ? 2 : 1))
                    return function.Value(host);
            }
            throw new LuaException("no form of it takes these arguments");
        };
    }

    /// <summary>
    /// Pushes the zeroed value of a struct and reads no arguments.
    /// </summary>
    public static HostFunction Create(Type record) => Finish([], Push(record, Default(record)), Constant(1));

    /// <summary>
    /// Returns null for whatever cannot be read as a plain value: methods, events, indexers and
    /// properties without a public getter.
    /// </summary>
    public static HostFunction? Getter(MemberInfo member)
    {
        Type? type = member switch
        {
            FieldInfo field => field.FieldType,
            PropertyInfo property when property.GetMethod is { IsPublic: true } && property.GetIndexParameters().Length == 0 => property.PropertyType,
            _ => null,
        };
        return type is null ? null : Finish([], Push(type, MakeMemberAccess(Self(member), member)), Constant(1));
    }

    /// <summary>
    /// Returns null for constants, readonly fields, indexers and properties without a public
    /// setter. Init-only setters look like ordinary ones to reflection, except for the
    /// IsExternalInit modifier on their return parameter.
    /// </summary>
    public static HostFunction? Setter(MemberInfo member)
    {
        Type? type = member switch
        {
            FieldInfo { IsInitOnly: false, IsLiteral: false } field => field.FieldType,
            PropertyInfo property when property.SetMethod is { IsPublic: true } set && property.GetIndexParameters().Length == 0 &&
                !set.ReturnParameter.GetRequiredCustomModifiers().Contains(typeof(System.Runtime.CompilerServices.IsExternalInit)) => property.PropertyType,
            _ => null,
        };
        if (type is null)
            return null;

        Expression value = Read(type);
        if (!type.IsValueType && (member is FieldInfo f ? Nullability.Create(f) : Nullability.Create((PropertyInfo)member)).WriteState == NullabilityState.NotNull)
            value = Required(type, value);
        // An assignment evaluates the instance before the value, which matches their order among
        // the arguments.
        return Finish([], Assign(MakeMemberAccess(Self(member), member), value), Constant(0));
    }

    /// <summary>
    /// Values go back in a fixed order: the return value first, then ref and out parameters as
    /// declared. For "bool TryGet(string key, out int value)" only the key is read, the bool and
    /// the int are pushed, and the count is 2.
    /// </summary>
    private static HostFunction Method(MethodBase method)
    {
        List<ParameterExpression> variables = [];
        List<Expression> steps = [];
        List<Expression> results = [];
        int resultCount = 0;

        Expression? self = method.IsConstructor ? null : Self(method);
        // The instance of a class is read into a variable ahead of the arguments, since it lies in
        // front of them.
        if (self is not null && !method.DeclaringType!.IsValueType)
        {
            ParameterExpression kept = Variable(self.Type, "self");
            variables.Add(kept);
            steps.Add(Assign(kept, self));
            self = kept;
        }

        foreach (ParameterInfo parameter in method.GetParameters())
        {
            Type type = parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType()! : parameter.ParameterType;
            ParameterExpression variable = Variable(type, parameter.Name);
            variables.Add(variable);
            // Cancellation tokens and out parameters keep their default value and take no argument
            // from the script.
            if (type != typeof(CancellationToken) && !parameter.IsOut)
                steps.Add(Assign(variable, Argument(parameter, type)));
            // An "in" parameter is also passed by reference, but the method cannot change it, so
            // it is not returned.
            if (parameter.ParameterType.IsByRef && !parameter.IsIn)
            {
                results.Add(Push(type, variable));
                resultCount++;
            }
        }

        // This list must be made before the callback or result variable is added below, or the
        // call would get one argument too many.
        ParameterExpression[] arguments = [.. variables.Skip(self is ParameterExpression ? 1 : 0)];
        Expression call = method is ConstructorInfo constructor ? New(constructor, arguments) : Call(self, (MethodInfo)method, arguments);
        if (method.GetCustomAttribute<AsksPlayerAttribute>() is { } asks)
        {
            Expression given = NewArrayInit(typeof(object), arguments.Select(static argument => Convert(argument, typeof(object))));
            // The call is wrapped in a delegate, so it does not run here; Propose gets it together
            // with the boxed arguments. A return value would be dropped.
            steps.Add(Call(Host, nameof(LuaHost.Propose), null, Constant(asks.What), given, Lambda<Action>(call)));
        }
        else if (typeof(Task).IsAssignableFrom(call.Type))
        {
            // The script passes the callback as last argument.
            Type? result = call.Type.IsGenericType ? call.Type.GetGenericArguments()[0] : null;
            // A Task<int> needs an Action<int>, a plain Task an Action.
            Type callback = result is null ? typeof(Action) : typeof(Action<>).MakeGenericType(result);
            ParameterExpression then = Variable(callback, "then");
            variables.Add(then);
            // The callback is read before the method is called, because the call is only evaluated
            // as an argument of Continue.
            steps.Add(Assign(then, Read(callback)));
            steps.Add(Call(typeof(LuaValues), nameof(LuaValues.Continue), result is null ? null : [result], call, then, Constant(method.Name)));
        }
        else if (call.Type != typeof(void))
        {
            ParameterExpression result = Variable(call.Type, "result");
            variables.Add(result);
            steps.Add(Assign(result, call));
            steps.Add(Push(call.Type, result));
            resultCount++;
        }
        else
            steps.Add(call);

        return Finish(variables, [.. steps, .. results, Constant(resultCount)]);
    }

    private static Expression Argument(ParameterInfo parameter, Type type)
    {
        Expression value = Read(type);
        if (parameter.HasDefaultValue)
        {
            Expression fallback = parameter.DefaultValue is null ? Default(type) : Convert(Constant(parameter.DefaultValue), type);
            // Only the chosen branch runs, so a missing argument is never passed to the converter.
            return Condition(Call(typeof(LuaValues), nameof(LuaValues.IsMissing), null, Host, At), fallback, value);
        }
        return !type.IsValueType && Nullability.Create(parameter).WriteState == NullabilityState.NotNull ? Required(type, value) : value;
    }

    private static Expression? Self(MemberInfo member)
    {
        bool isStatic = member switch
        {
            FieldInfo field => field.IsStatic,
            PropertyInfo property => (property.GetMethod ?? property.SetMethod)!.IsStatic,
            _ => ((MethodBase)member).IsStatic,
        };
        // Expression trees take a null instance to mean a static member.
        if (isStatic)
            return null;

        Type type = member.DeclaringType!;
        Expression self = Call(typeof(LuaValues), nameof(LuaValues.Self), null, Host, At);
        // Unbox refers to the value inside the box, so a setter changes that object and not a
        // copy.
        return type.IsValueType ? Unbox(self, type) : Call(typeof(LuaValues), nameof(LuaValues.SelfAs), [type], self);
    }

    private static Expression Required(Type type, Expression value) => Call(typeof(LuaValues), nameof(LuaValues.Required), [type], value, Host, At);

    /// <summary>
    /// The converter's static field is looked up when the function runs, not when it is compiled.
    /// </summary>
    private static Expression Read(Type type) => Invoke(Field(null, LuaValues.ConverterOf(type), nameof(LuaValue<>.Read)), Host, At);
    private static Expression Push(Type type, Expression value) => Invoke(Field(null, LuaValues.ConverterOf(type), nameof(LuaValue<>.Push)), Host, value);

    /// <summary>
    /// The last step must be the result count, because the value of a block is that of its last
    /// expression.
    /// </summary>
    private static HostFunction Finish(IEnumerable<ParameterExpression> variables, params Expression[] steps) =>
        Lambda<HostFunction>(Block([At, .. variables], [Assign(At, Constant(1)), .. steps]), Host).Compile();
}
