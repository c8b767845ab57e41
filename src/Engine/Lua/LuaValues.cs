/*
 * Chooses, for each C# type, how its values are read from and pushed onto a Lua stack. The first
 * use of a LuaValue runs LuaValues.Make, which picks a reader and a pusher by the type, and the
 * two are then kept for the life of the program. Readers check the value at an index, throw a
 * LuaException if it does not fit, and move the index past what they have used. Fits tests
 * arguments against parameters beforehand without converting them, and Self, Required and Continue
 * serve the calls around the conversions.
 */
using System.Reflection;
using System.Text;
using static Vantrel.Engine.LuaNative;

namespace Vantrel.Engine;

/// <summary>Conversion of values of one type between C# and Lua.</summary>
internal static class LuaValue<T>
{
    /// <summary>Reads a value at this index of the stack, and advances the index: a vector may be given as three numbers.</summary>
    public delegate T Reader(LuaHost host, ref int at);

    public static readonly Reader Read;
    public static readonly Action<LuaHost, T> Push;

    /// <summary>
    /// Runs once for each T. The Make methods touch the LuaValue of an item only when a value is
    /// converted, so a type that contains itself does not need its own converter while that is
    /// being made.
    /// </summary>
    static LuaValue() => (Read, Push) = LuaValues.Make<T>();
}

internal static partial class LuaValues
{
    /// <exception cref="LuaException">Values of this type cannot be converted.</exception>
    public static Type ConverterOf(Type type) =>
        type.IsPointer || type.IsByRefLike || type.IsByRef || type.IsGenericParameter
            ? throw new LuaException($"it uses {type.Name}, which scripts cannot have")
            : typeof(LuaValue<>).MakeGenericType(type);

    /// <summary>
    /// Exact types come first, then kinds of types such as enums, delegates and collections, and
    /// what is left is treated as an object. The order matters: a delegate or a list would
    /// otherwise end in the general case for objects.
    /// </summary>
    public static (LuaValue<T>.Reader, Action<LuaHost, T>) Make<T>()
    {
        Type type = typeof(T);
        if (type == typeof(bool))
            return Of<T, bool>(ReadBoolean, static (host, value) => lua_pushboolean(host.L, value ? 1 : 0));
        if (type == typeof(string))
            return Of<T, string?>(ReadText, PushText);
        if (type == typeof(float))
            return Of<T, float>(ReadSingle, static (host, value) => lua_pushnumber(host.L, value));
        if (type == typeof(double))
            return Of<T, double>(ReadNumber, static (host, value) => lua_pushnumber(host.L, value));
        if (type == typeof(int))
            return Of<T, int>(static (host, ref at) => (int)ReadInteger(host, ref at, int.MinValue, int.MaxValue), static (host, value) => lua_pushinteger(host.L, value));
        if (type == typeof(long))
            return Of<T, long>(static (host, ref at) => ReadInteger(host, ref at, long.MinValue, long.MaxValue), static (host, value) => lua_pushinteger(host.L, value));
        if (type == typeof(uint))
            return Of<T, uint>(static (host, ref at) => (uint)ReadInteger(host, ref at, 0, uint.MaxValue), static (host, value) => lua_pushinteger(host.L, value));
        if (type == typeof(short))
            return Of<T, short>(static (host, ref at) => (short)ReadInteger(host, ref at, short.MinValue, short.MaxValue), static (host, value) => lua_pushinteger(host.L, value));
        if (type == typeof(ushort))
            return Of<T, ushort>(static (host, ref at) => (ushort)ReadInteger(host, ref at, 0, ushort.MaxValue), static (host, value) => lua_pushinteger(host.L, value));
        if (type == typeof(byte))
            return Of<T, byte>(static (host, ref at) => (byte)ReadInteger(host, ref at, 0, byte.MaxValue), static (host, value) => lua_pushinteger(host.L, value));
        // Fractions of a second are cut off: 1.9 seconds after the epoch are pushed as 1.
        if (type == typeof(DateTime))
            return Of<T, DateTime>(ReadTime, static (host, value) => lua_pushinteger(host.L, (long)(value - DateTime.UnixEpoch).TotalSeconds));
        if (type == typeof(Vector2))
            return Of<T, Vector2>(ReadVector2, static (host, value) => PushFields(host, host.Vector2Meta, [value.X, value.Y]));
        if (type == typeof(Vector3))
            return Of<T, Vector3>(ReadVector3, static (host, value) => PushFields(host, host.Vector3Meta, [value.X, value.Y, value.Z]));
        if (type == typeof(Quaternion))
            return Of<T, Quaternion>(ReadQuaternion, static (host, value) => PushFields(host, host.QuaternionMeta, [value.X, value.Y, value.Z, value.W]));
        if (type == typeof(Color))
            return Of<T, Color>(ReadColor, static (host, value) => PushFields(host, host.ColorMeta, [value.R, value.G, value.B, value.A], isColor: true));
        if (type == typeof(LuaTable))
            return Of<T, LuaTable?>(ReadTable, static (host, value) => PushReference(host, value));
        if (type == typeof(LuaFunction))
            return Of<T, LuaFunction?>(ReadFunction, static (host, value) => PushReference(host, value));
        if (type == typeof(object))
            return Of<T, object?>(ReadAny, PushAny);

        // The makers from here on have constraints or type arguments that the compiler cannot
        // derive from T, so Build calls them through reflection.
        if (type.IsEnum)
            return Build<T>(nameof(MakeEnum), type);
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return Build<T>(nameof(MakeNullable), inner);
        if (typeof(System.Delegate).IsAssignableFrom(type))
            return Build<T>(nameof(MakeDelegate), type);
        if (DictionaryTypes(type) is [var key, var value])
            return Build<T>(nameof(MakeDictionary), type, key, value);
        if (ItemType(type) is { } item)
            return Build<T>(nameof(MakeList), type, item);
        // A subclass of a list is copied like a list, unless LuaClass has it opened; then scripts
        // get the object itself or its copy, as decided below.
        if (type.BaseType is { } list && ItemType(list) is { } itsItem && !LuaClass.IsOpened(type))
            return Build<T>(nameof(MakeListOfItsOwn), type, itsItem);
        if (IsPair(type))
            return Build<T>(nameof(MakePair), type.GetGenericArguments());
        // Copied types pass through StoredCopy.Of when read and PushCopy when pushed. Others go
        // through PushObject and are read back by a type check alone.
        return LuaClass.IsCopied(type)
            ? (static (host, ref at) => StoredCopy.Of(ReadObject<T>(host, ref at)), static (host, value) => host.PushCopy(value))
            : (ReadObject<T>, static (host, value) => host.PushObject(value));
    }

    /// <summary>Whether the arguments from this index on fit the parameters, and none is left over.</summary>
    public static bool Fits(LuaHost host, ParameterInfo[] parameters, int at)
    {
        // The index runs along the stack while the parameters are visited. It can pass the top,
        // and everything beyond counts as nil.
        int top = lua_gettop(host.L);
        foreach (ParameterInfo parameter in parameters)
        {
            Type type = parameter.ParameterType;
            // These parameters take no argument from the script, so the index stays where it is.
            if (type == typeof(CancellationToken) || parameter.IsOut)
                continue;

            Kind kind = at > top ? Kind.Nil : lua_type(host.L, at);
            if (kind == Kind.Nil)
            {
                // An explicit nil suits a reference type, but a missing argument does not, unless
                // there is a default. A Nullable accepts both, and a default value makes nil
                // acceptable for any type.
                if (!parameter.HasDefaultValue && (type.IsValueType || at > top) && Nullable.GetUnderlyingType(type) is null)
                    return false;
                at++;
                continue;
            }

            type = Nullable.GetUnderlyingType(type) ?? type;
            int numbers = type == typeof(Vector3) ? 3 : type == typeof(Vector2) ? 2 : type == typeof(Quaternion) || type == typeof(Color) ? 4 : 0;
            // Stricter than the readers in places: a number does not fit a string parameter,
            // although ReadText would convert it. Ranges are not checked, so 300 fits a byte here
            // and fails only when it is read.
            bool fits = kind switch
            {
                _ when type == typeof(object) => true,
                Kind.Number => numbers > 0 || type.IsEnum || (type.IsPrimitive && type != typeof(bool)),
                Kind.Text => type == typeof(string) || type.IsEnum,
                Kind.Boolean => type == typeof(bool),
                Kind.Function => typeof(System.Delegate).IsAssignableFrom(type) || type == typeof(LuaFunction),
                Kind.Table => numbers > 0 || IsPair(type) || type == typeof(LuaTable) || ItemType(type) is not null || DictionaryTypes(type) is not null,
                Kind.UserData => type.IsInstanceOfType(host.ObjectAt(at)),
                _ => false,
            };
            if (!fits)
                return false;
            // A Vector3 given as numbers at index 2 moves on to 5, a table only to 3.
            at += kind == Kind.Number && numbers > 0 ? numbers : 1;
        }
        // If an argument is left over, the index has not passed the top.
        return at > top;
    }

    // Parts of compiled calls ------------------------------------------------------------------------------------------------------------

    public static bool IsMissing(LuaHost host, ref int at)
    {
        // Moves on only if the value is missing, so that a reader can still take a present one
        // from the same index.
        if (lua_type(host.L, at) > Kind.Nil)
            return false;
        at++;
        return true;
    }

    /// <summary>
    /// Calling with "." instead of ":" leaves out the object, so another value or none lies here,
    /// and the message names the remedy.
    /// </summary>
    public static object Self(LuaHost host, ref int at) =>
        lua_type(host.L, at) == Kind.UserData ? host.ObjectAt(at++) : throw new LuaException("call it with ':' on an object");

    public static T SelfAs<T>(object self) => self is T fitting ? fitting : throw new LuaException($"called on a {self.GetType().Name}");

    /// <summary>
    /// The reader has already moved on, so the message names the index before: a nil at 2 leaves
    /// the index at 3.
    /// </summary>
    public static T Required<T>(T? value, LuaHost host, ref int at) where T : class => value ?? throw Expected<T>(host, at - 1);

    /// <summary>
    /// Calls the callback when the task is done. If it has failed, the error is logged, and the callback gets no valid result. A cancelled
    /// task, as at the end of the game, has no callback.
    /// </summary>
    public static async void Continue(Task task, Action? then, string name)
    {
        try
        {
            // Resumes in the synchronization context of the caller, if there is one.
            await task;
        }
        catch (OperationCanceledException)
        {
            return;
        }
        catch (Exception e)
        {
            EngineLog.Error($"{name}, which a script had called, has failed", e);
        }
        // Also reached after a failure. It lies outside the try, so an error of the callback is
        // not logged as one of the task.
        then?.Invoke();
    }

    /// <inheritdoc cref="Continue(Task, Action, string)"/>
    public static async void Continue<T>(Task<T> task, Action<T?>? then, string name)
    {
        T? result = default;
        try
        {
            result = await task;
        }
        catch (OperationCanceledException)
        {
            return;
        }
        catch (Exception e)
        {
            EngineLog.Error($"{name}, which a script had called, has failed", e);
        }
        // After a failure the result still has its default value, such as null or 0.
        then?.Invoke(result);
    }

    // Plain values -----------------------------------------------------------------------------------------------------------------------

    private static LuaException Expected<T>(LuaHost host, int at) => Expected(host, at, typeof(T).Name);

    /// <summary>
    /// Gives messages such as "argument 2: Vector3 expected, got text". An index beyond the top is
    /// called "nothing", to tell it from an explicit nil.
    /// </summary>
    private static LuaException Expected(LuaHost host, int at, string what) =>
        new($"argument {at}: {what} expected, got {(at > lua_gettop(host.L) ? "nothing" : lua_type(host.L, at).ToString().ToLowerInvariant())}");

    /// <summary>
    /// Follows Lua's own rule and accepts everything: nil, false and a missing argument are false,
    /// while 0 and an empty text are true.
    /// </summary>
    private static bool ReadBoolean(LuaHost host, ref int at) => lua_toboolean(host.L, at++) != 0;

    private static string? ReadText(LuaHost host, ref int at)
    {
        Kind kind = lua_type(host.L, at);
        if (kind == Kind.Text)
        {
            ReadOnlySpan<byte> bytes = host.BytesAt(at++);
            host.ChargeTransfer(bytes.Length);
            return Encoding.UTF8.GetString(bytes);
        }
        if (kind <= Kind.Nil)
        {
            at++;
            return null;
        }
        // Numbers are accepted as text like in Lua itself, while booleans, tables and the rest are
        // refused.
        if (kind != Kind.Number)
            throw Expected(host, at, "text");

        lua_pushvalue(host.L, at++);   // a copy, because converting a number to text changes it in place
        string text = Encoding.UTF8.GetString(host.BytesAt(lua_gettop(host.L)));
        lua_settop(host.L, -2);
        return text;
    }

    private static void PushText(LuaHost host, string? value)
    {
        if (value is null)
            lua_pushnil(host.L);
        else
            host.PushText(value);
    }

    private static unsafe double ReadNumber(LuaHost host, ref int at)
    {
        // The type is checked first because lua_tonumberx would also convert text such as "10".
        if (lua_type(host.L, at) != Kind.Number)
            throw Expected(host, at, "number");
        double value = lua_tonumberx(host.L, at++, null);
        // NaN and the infinities are refused here, so no number read through this method brings
        // them into C#.
        return double.IsFinite(value) ? value : throw new LuaException($"argument {at - 1} is not a finite number");
    }

    /// <summary>A script's number can be finite and still overflow a float.</summary>
    private static float ReadSingle(LuaHost host, ref int at)
    {
        // 1e39 is a valid double but becomes infinity as a float, so the test is repeated after
        // the cast.
        var value = (float)ReadNumber(host, ref at);
        return float.IsFinite(value) ? value : throw new LuaException($"argument {at - 1} is too large a number");
    }

    private static unsafe long ReadInteger(LuaHost host, ref int at, long least, long most)
    {
        int isInteger;
        // A float without a fraction counts as whole: 3.0 gives 3, while 3.5 sets isInteger to 0.
        // Text is refused, although lua_tointegerx could convert it.
        long value = lua_type(host.L, at) == Kind.Number ? lua_tointegerx(host.L, at, &isInteger) : throw Expected(host, at, "number");
        if (isInteger == 0 || value < least || value > most)
            throw new LuaException($"argument {at}: whole number from {least} to {most} expected");
        // Moves on only after success, so the messages above can name the index as it is.
        at++;
        return value;
    }

    /// <summary>Reads a time in seconds since 1970, as Lua's os.time returns it.</summary>
    private static DateTime ReadTime(LuaHost host, ref int at) =>
        DateTime.UnixEpoch.AddSeconds(
            ReadInteger(host, ref at, (long)(DateTime.MinValue - DateTime.UnixEpoch).TotalSeconds, (long)(DateTime.MaxValue - DateTime.UnixEpoch).TotalSeconds));

    /// <summary>
    /// Scripts can give an enum value by name or by number, and get it back as a number.
    /// </summary>
    private static (LuaValue<T>.Reader, Action<LuaHost, T>) MakeEnum<T>() where T : struct, Enum
    {
        bool isFlags = typeof(T).IsDefined(typeof(FlagsAttribute), false);
        return (Read, static (host, value) => lua_pushinteger(host.L, Convert.ToInt64(value)));

        T Read(LuaHost host, ref int at)
        {
            T value;
            if (lua_type(host.L, at) == Kind.Text)
            {
                string name = ReadText(host, ref at)!;
                // TryParse also accepts numerals, so a text that begins with a digit is refused
                // and cannot get round the check for defined values. The first letter is looked at
                // only after parsing has succeeded, which an empty text does not.
                if (Enum.TryParse(name, out value) && !char.IsAsciiDigit(name[0]))
                    return value;
                throw new LuaException($"argument {at - 1}: {typeof(T).Name} has no '{name}'");
            }
            // The range covers enums based on int as well as on uint.
            long number = ReadInteger(host, ref at, int.MinValue, uint.MaxValue);
            value = (T)Enum.ToObject(typeof(T), number);
            // Combined flags, such as 3 for 1 and 2, need not be defined as a value of their own,
            // so flags skip that test.
            return isFlags || Enum.IsDefined(value) ? value : throw new LuaException($"argument {at - 1}: {typeof(T).Name} has no value {number}");
        }
    }

    private static (LuaValue<T?>.Reader, Action<LuaHost, T?>) MakeNullable<T>() where T : struct
    {
        return (Read, Push);

        static T? Read(LuaHost host, ref int at)
        {
            // Nil has to be caught before the inner reader, which may refuse it, as the one for
            // numbers does.
            if (lua_type(host.L, at) > Kind.Nil)
                return LuaValue<T>.Read(host, ref at);
            at++;
            return null;
        }

        static void Push(LuaHost host, T? value)
        {
            if (value is { } some)
                LuaValue<T>.Push(host, some);
            else
                lua_pushnil(host.L);
        }
    }

    // References -------------------------------------------------------------------------------------------------------------------------

    private static LuaTable? ReadTable(LuaHost host, ref int at)
    {
        // The script's table is not copied: the LuaTable refers to it through the registry, so
        // changes are seen on both sides.
        Kind kind = lua_type(host.L, at);
        if (kind > Kind.Nil && kind != Kind.Table)
            throw Expected(host, at, "table");
        lua_pushvalue(host.L, at++);
        // PopReference uses up the pushed copy. The owner is the run that is current now, so calls
        // on the table stop once that run has ended.
        if (kind == Kind.Table)
            return new LuaTable(host, host.PopReference()) { Owner = LuaOwner.Current };
        lua_settop(host.L, -2);
        return null;
    }

    private static LuaFunction? ReadFunction(LuaHost host, ref int at) => lua_type(host.L, at) switch
    {
        <= Kind.Nil => ReadNothing<LuaFunction>(ref at),
        Kind.Function => host.FunctionAt(at++),
        _ => throw Expected(host, at, "function"),
    };

    /// <summary>
    /// Steps over a nil within a switch expression, whose arms cannot hold a statement.
    /// </summary>
    private static T? ReadNothing<T>(ref int at) where T : class
    {
        at++;
        return null;
    }

    private static void PushReference(LuaHost host, LuaReference? reference)
    {
        if (reference is null)
            lua_pushnil(host.L);
        else
            reference.Push(host);
    }

    /// <summary>
    /// A function of the script is wrapped as a delegate of this type. Everything else goes to
    /// ReadObject, so nil becomes null and a delegate that was pushed as an object comes back as it
    /// was.
    /// </summary>
    private static (LuaValue<T>.Reader, Action<LuaHost, T>) MakeDelegate<T>() where T : System.Delegate => (
        static (host, ref at) => lua_type(host.L, at) == Kind.Function ? host.FunctionAt(at++).As<T>() : ReadObject<T>(host, ref at),
        static (host, value) => host.PushObject(value));

    private static T ReadObject<T>(LuaHost host, ref int at)
    {
        Kind kind = lua_type(host.L, at);
        // Nil stands for null, which a value type does not have; for those it falls through to the
        // exception.
        if (kind <= Kind.Nil && !typeof(T).IsValueType)
        {
            at++;
            return default!;
        }
        if (kind != Kind.UserData || host.ObjectAt(at) is not T fitting)
            throw Expected<T>(host, at);
        at++;
        return fitting;
    }

    /// <summary>
    /// Without a declared type, the Lua value decides. Integers become long and other numbers
    /// double; the cast to object keeps the conditional from turning both into double, which would
    /// lose digits beyond 2^53. Tables and functions become references.
    /// </summary>
    private static object? ReadAny(LuaHost host, ref int at) => lua_type(host.L, at) switch
    {
        <= Kind.Nil => ReadNothing<object>(ref at),
        Kind.Boolean => ReadBoolean(host, ref at),
        Kind.Number => lua_isinteger(host.L, at) != 0 ? (object)ReadInteger(host, ref at, long.MinValue, long.MaxValue) : ReadNumber(host, ref at),
        Kind.Text => ReadText(host, ref at),
        Kind.Table => ReadTable(host, ref at),
        Kind.Function => ReadFunction(host, ref at),
        Kind.UserData => host.ObjectAt(at++),
        _ => throw Expected(host, at, "value"),
    };

    /// <summary>Chooses the conversion by the value's type, because no type was declared.</summary>
    private static void PushAny(LuaHost host, object? value)
    {
        if (value is null)
        {
            lua_pushnil(host.L);
            return;
        }
        // The converter for a runtime type is found by reflection only once per thread, then taken
        // from the dictionary.
        if (!Boxed.TryGetValue(value.GetType(), out Action<LuaHost, object>? push))
        {
            // A plain object needs its own case: its LuaValue pushes through PushAny, so boxing it
            // would call this method again without end.
            push = value.GetType() == typeof(object)
                ? static (host, plain) => host.PushObject(plain)
                : (Action<LuaHost, object>)Maker(nameof(Box), value.GetType()).Invoke(null, null)!;
            Boxed[value.GetType()] = push;
        }
        push(host, value);
    }

    /// <summary>
    /// One dictionary per thread needs no lock. It is created on demand, because an initializer of
    /// a thread-static field runs on one thread only.
    /// </summary>
    [ThreadStatic] private static Dictionary<Type, Action<LuaHost, object>>? _boxed;
    private static Dictionary<Type, Action<LuaHost, object>> Boxed => _boxed ??= [];

    private static Action<LuaHost, object> Box<T>() => static (host, value) => LuaValue<T>.Push(host, (T)value);

    /// <summary>
    /// T and TExact are the same type whenever this runs, which the compiler cannot know, so the
    /// cast goes through object. If Make paired a test with the wrong type, the cast would throw.
    /// </summary>
    private static (LuaValue<T>.Reader, Action<LuaHost, T>) Of<T, TExact>(LuaValue<TExact>.Reader read, Action<LuaHost, TExact> push) =>
        ((LuaValue<T>.Reader)(object)read, (Action<LuaHost, T>)(object)push);

    /// <summary>
    /// The type arguments must make the maker return exactly the converters of T. For int? that is
    /// MakeNullable with int, whose reader already returns int?.
    /// </summary>
    private static (LuaValue<T>.Reader, Action<LuaHost, T>) Build<T>(string maker, params Type[] types) =>
        ((LuaValue<T>.Reader, Action<LuaHost, T>))Maker(maker, types).Invoke(null, null)!;

    /// <summary>
    /// Finds a maker by name among the private static methods. A maker that became public would not
    /// be found, and a second one of the same name would make the lookup ambiguous.
    /// </summary>
    private static MethodInfo Maker(string name, params Type[] types) =>
        typeof(LuaValues).GetMethod(name, BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(types);
}
