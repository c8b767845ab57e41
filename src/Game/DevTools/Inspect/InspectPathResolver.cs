using System.Collections;

namespace Vantrel.Core.DebugServer;

/// <summary>A value that was found by its path. The type is its class, unless the value is null.</summary>
public readonly record struct ResolvedValue(object? Value, Type Type)
{
    public ResolvedValue(object value) : this(value, value.GetType()) { }
}

/// <summary>
/// Resolves paths such as "entity/7/0/speed" or "GameModeManager/…". A path begins with an entity or a class with a static Instance. Each
/// further segment is a member, an index or a key.
/// </summary>
public static class InspectPathResolver
{
    public static string[] Split(string? path) => path?.Split('/', StringSplitOptions.RemoveEmptyEntries) ?? [];

    /// <param name="segments">The segments of the path, at least one.</param>
    /// <param name="fieldStart">Index of the first member in the path.</param>
    public static (object? Root, string? Error) ResolveRoot(string[] segments, out int fieldStart)
    {
        fieldStart = 1;
        if (segments[0] == "entity")
            return ResolveEntityRoot(segments, out fieldStart);

        return ObjectReflector.FindSingleton(segments[0]) is { } root
            ? (root, null)
            : (null, $"Unknown root '{segments[0]}'. Use: entity/{{id}}, {{TypeName}}/{{field}}...");
    }

    /// <summary>Resolves one segment. Null if it names nothing that can be read.</summary>
    public static ResolvedValue? ResolveField(object? target, string name)
    {
        if (target is null)
            return null;

        if (ObjectReflector.Find(target.GetType(), name) is { } member && (member.Info is not System.Reflection.PropertyInfo property || ObjectReflector.IsReadable(property)))
            return member.IsHiddenIn(target) ? null : WithTypeOf(member.Read(target), member.Type);

        if (target is IList list && int.TryParse(name, out int index) && index >= 0 && index < list.Count)
            return WithTypeOf(list[index], typeof(object));

        return target is IDictionary dictionary ? ResolveDictKey(dictionary, name) : null;
    }

    /// <summary>Finds an entry by the text of its key.</summary>
    public static ResolvedValue? ResolveDictKey(IDictionary dictionary, string name)
    {
        Type keyType = Array.Find(dictionary.GetType().GetInterfaces(), static type => type.IsGenericType && type.GetGenericTypeDefinition() == typeof(IDictionary<,>))
            ?.GetGenericArguments()[0] ?? typeof(object);
        object? key = keyType == typeof(string) ? name
            : keyType == typeof(int) && int.TryParse(name, out int number) ? number
            : keyType == typeof(long) && long.TryParse(name, out long large) ? large
            : keyType.IsEnum && Enum.TryParse(keyType, name, ignoreCase: true, out object? value) ? value
            : null;
        if (key is not null && dictionary.Contains(key))
            return WithTypeOf(dictionary[key], typeof(object));

        foreach (DictionaryEntry entry in dictionary)
        {
            if (entry.Key.ToString()?.Equals(name, StringComparison.OrdinalIgnoreCase) == true)
                return WithTypeOf(entry.Value, typeof(object));
        }

        return null;
    }

    /// <summary>Resolves the path without its last segment: the object that owns the final member.</summary>
    public static (object? Parent, string Member, string? Error) ResolveParent(string[] segments)
    {
        (object? root, string? error) = ResolveRoot(segments, out int fieldStart);
        if (root is null)
            return (null, "", error);
        if (fieldStart >= segments.Length)
            return (null, "", "Path must end with a member name");

        object target = root;
        foreach (string segment in segments.AsSpan(fieldStart..^1))
        {
            if (ResolveField(target, segment) is not { } step)
                return (null, "", NotFound(segment, target.GetType()));
            if (step.Value is null)
                return (null, "", $"'{segment}' is null");
            target = step.Value;
        }

        return ObjectReflector.IsSecret(target) ? (null, "", NotFound(segments[^1], target.GetType())) : (target, segments[^1], null);
    }

    internal static string NotFound(string segment, Type type) => $"Field '{segment}' not found on {type.Name}";

    private static (object? Root, string? Error) ResolveEntityRoot(string[] segments, out int fieldStart)
    {
        fieldStart = 2;
        if (GameWorldRunner.World is not { } world)
            return (null, "GameWorld is null");
        if (segments.Length < 2 || !long.TryParse(segments[1], out long id))
            return (null, "Usage: entity/{id}[/{comp}][/{field}...]");
        if (world.GetEntity(id) is not { } entity)
            return (null, $"Entity#{id} not found");
        if (segments.Length == 2)
            return (entity, null);

        fieldStart = 3;
        return int.TryParse(segments[2], out int index) && index >= 0 && index < entity.Components.Count
            ? (entity.Components[index], null)
            : (null, $"Component index {segments[2]} out of range (0..{entity.Components.Count - 1})");
    }

    private static ResolvedValue WithTypeOf(object? value, Type declared) => new(value, value?.GetType() ?? declared);
}
