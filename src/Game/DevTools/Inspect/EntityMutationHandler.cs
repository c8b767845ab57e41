/*
 * Changes live objects on request: one route writes a field or property, the other calls a method.
 * Both resolve the path up to its last segment to find the owner, then look up that segment as a
 * member name and convert the text from the query with TryParseValue. GameDataManager.MarkTampered
 * runs before the write or call takes effect, but only once the request has passed the checks. The
 * reply is always text, either the new value, the result or the reason for refusal.
 */
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Reflection;
using System.Text.RegularExpressions;

namespace Vantrel.Core.DebugServer;

/// <summary>
/// Routes for changing values and calling methods of inspected objects. After their use, the player cannot enter online battles
/// until the game is restarted, unless only getters were called.
/// </summary>
public static partial class EntityMutationHandler
{
    private const string SetUsage =
        """
        Usage: /inspect_set?path={inspect path ending with a field/property}&value=...
        Values: bool, numbers, enum name, string, "x,y"/"x,y,z"/"x,y,z,w" vectors, "r,g,b[,a]" color
        """;

    private const string InvokeUsage =
        """
        Usage: /invoke?path={inspect path ending with a method}&arg=..&arg=..
        Overloads are matched by arg count; args are parsed as simple types (bool/number/enum/string/vector)
        """;

    public static void HandleSet(DebugRequest request)
    {
        string[] segments = InspectPathResolver.Split(request.Query["path"]);
        string? value = request.Query["value"];
        // An empty value is accepted, so a string can be set to empty; only a missing one shows
        // the usage.
        DebugHttpHelper.SendText(request, segments.Length == 0 || value is null ? SetUsage : Set(segments, value));
    }

    public static void HandleInvoke(DebugRequest request)
    {
        string[] segments = InspectPathResolver.Split(request.Query["path"]);
        // GetValues gives null when there is no arg, which here means a call without arguments.
        DebugHttpHelper.SendText(request, segments.Length == 0 ? InvokeUsage : Invoke(segments, request.Query.GetValues("arg") ?? []));
    }

    /// <summary>Parses numbers, booleans, strings, enum names, vectors and colours.</summary>
    public static bool TryParseValue(string text, Type type, [NotNullWhen(true)] out object? value)
    {
        // Null stands for failure only. The text null is an ordinary string, so a request cannot
        // set a member to null.
        value = Parse(text, type);
        return value is not null;
    }

    private static string Set(string[] segments, string value)
    {
        (object? parent, string name, string? error) = InspectPathResolver.ResolveParent(segments);
        if (parent is null)
            return error!;

        Type type = parent.GetType();
        // To change one part of a struct, end the path at the member that holds it and give the
        // whole value, such as 1,2,3 for a Vector3.
        if (type.IsValueType)
            return $"Cannot set '{name}': parent '{type.Name}' is a struct (boxed copy — the write would be lost)";
        // CanWrite also excludes hidden members and readonly fields. The name must match in case
        // here, unlike a method name in Invoke.
        if (ObjectReflector.Find(type, name) is not { CanWrite: true } member)
            return $"No writable field/property '{name}' on {type.Name}";
        if (!TryParseValue(value, member.Type, out object? parsed))
            return $"Cannot parse '{value}' as {member.Type.Name}";

        // Comes after the checks, so a mistyped request leaves no mark, and before the write, so a
        // setter that throws halfway is still counted.
        GameDataManager.MarkTampered();
        member.Write(parent, parsed);
        // Reads the member again instead of repeating the input, because a setter may adjust the
        // value, for example by clamping it.
        return $"OK: {member.Name} = {(member.Info is PropertyInfo { CanRead: false } ? "(write only)" : InspectFormatter.FormatValue(member.Read(parent), member.Type))}";
    }

    private static string Invoke(string[] segments, string[] texts)
    {
        (object? parent, string name, string? error) = InspectPathResolver.ResolveParent(segments);
        if (parent is null)
            return error!;

        // Methods of the class itself come before inherited ones, and the first whose parameters
        // accept the texts is called. If one overload takes an int and another a string, 5 fits
        // both and their order decides.
        foreach (MethodInfo method in ObjectReflector.Methods(parent.GetType()))
        {
            if (method.Name.Equals(name, StringComparison.OrdinalIgnoreCase) && ParseAll(texts, method.GetParameters()) is { } values)
                return Invoke(parent, method, values);
        }

        return $"No method '{name}' taking {texts.Length} parseable arg(s) on {parent.GetType().Name}";
    }

    /// <summary>Names of getters, as in "GetPosition".</summary>
    [GeneratedRegex(@"^(Get|Is|Has|Can)\p{Lu}")]
    private static partial Regex Question();

    private static string Invoke(object parent, MethodInfo method, object[] values)
    {
        // The pattern needs a capital after the prefix: GetPosition and IsDead pass as questions,
        // Getaway and get_Health do not. A void method answers nothing, so it is marked whatever
        // its name.
        if (method.ReturnType == typeof(void) || !Question().IsMatch(method.Name))
            GameDataManager.MarkTampered();
        try
        {
            object? result = method.Invoke(parent, values);
            return method.ReturnType == typeof(void)
                ? $"OK: {method.Name}() invoked (void)"
                : InspectFormatter.FormatResult(result, result?.GetType() ?? method.ReturnType);
        }
        catch (TargetInvocationException e)
        {
            // Reflection wraps what the method threw; the inner exception holds the useful
            // message.
            return $"Exception in {method.Name}: {(e.InnerException ?? e).Message}";
        }
    }

    /// <summary>Parses the arguments of a method. Null if they do not match its parameters.</summary>
    private static object[]? ParseAll(string[] texts, ParameterInfo[] parameters)
    {
        // Optional parameters must be given too. Without texts and parameters the result is an
        // empty array, which is still a match, unlike null.
        if (texts.Length != parameters.Length)
            return null;

        object[] values = new object[texts.Length];
        for (int i = 0; i < texts.Length; i++)
        {
            if (!TryParseValue(texts[i], parameters[i].ParameterType, out object? value))
                return null;
            values[i] = value;
        }

        return values;
    }

    private static object? Parse(string text, Type type)
    {
        if (type == typeof(string))
            return text;
        // Enum.TryParse also accepts numbers, so 99 would pass for an enum without such a member;
        // IsDefined rejects it.
        if (type.IsEnum)
            return Enum.TryParse(type, text, ignoreCase: true, out object? name) && Enum.IsDefined(type, name) ? name : null;
        // Convert cannot build these types. Text that is no list of numbers becomes an empty
        // array, which ParseNumbers answers with null.
        if (type == typeof(Vector2) || type == typeof(Vector3) || type == typeof(Vector4) || type == typeof(Quaternion) || type == typeof(Color))
            return ParseNumbers(RequestValueParser.Floats(text) ?? [], type);

        try
        {
            // The invariant culture makes 1.5 mean the same on every system. 300 for a byte
            // overflows and a type that Convert does not support fails the cast; both end as null
            // below.
            object value = Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
            return value is float and (float.NaN or float.PositiveInfinity or float.NegativeInfinity)
                or double and (double.NaN or double.PositiveInfinity or double.NegativeInfinity) ? null : value;
        }
        catch (Exception e) when (e is FormatException or InvalidCastException or OverflowException)
        {
            return null;
        }
    }

    /// <summary>
    /// The count must fit the type exactly: 1,2,3 makes a Vector3 or a Color, but is refused for a
    /// Vector2. The type guards separate types with equally many numbers.
    /// </summary>
    private static object? ParseNumbers(float[] numbers, Type type) => numbers switch
    {
        [var x, var y] when type == typeof(Vector2) => new Vector2(x, y),
        [var x, var y, var z] when type == typeof(Vector3) => new Vector3(x, y, z),
        [var x, var y, var z, var w] when type == typeof(Vector4) => new Vector4(x, y, z, w),
        [var x, var y, var z, var w] when type == typeof(Quaternion) => new Quaternion(x, y, z, w),
        [var r, var g, var b] when type == typeof(Color) => new Color(r, g, b),
        [var r, var g, var b, var a] when type == typeof(Color) => new Color(r, g, b, a),
        _ => null
    };
}
