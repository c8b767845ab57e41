using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Reflection;

namespace Vantrel.Engine;

/// <summary>
/// Registry of the classes that files may name. A name from a file is never looked up in the loaded assemblies. Callers also say what kind
/// of class they expect, which is checked before anything is created.
/// </summary>
public static class TypeNames
{
    /// <summary>Module that full names carry behind a comma, as in "Vantrel.Data.WarZoneModeConfig, Core".</summary>
    private const string Module = "Core";

    private static readonly ConcurrentDictionary<string, Type> Types = new();
    private static readonly ConcurrentDictionary<Type, string> Names = new();

    static TypeNames() => AddAll(typeof(TypeNames).Assembly);

    /// <summary>
    /// Adds the classes marked with <see cref="StoredNameAttribute"/>, and the scene components under their short names,
    /// which is how scene files list them. The engine's own are there from the start.
    /// </summary>
    /// <param name="families">Base classes. Classes derived from one of them are added as well, under their full names.</param>
    public static void AddAll(Assembly assembly, params Type[] families)
    {
        foreach (Type type in assembly.GetTypes())
        {
            if (!type.IsClass || type.IsAbstract || type.IsGenericTypeDefinition)
                continue;

            foreach (StoredNameAttribute stored in type.GetCustomAttributes<StoredNameAttribute>(inherit: false))
                Add(type, stored.Name);
            if (type.IsSubclassOf(typeof(SceneComponent)) && !type.IsNested)
                Add(type, type.Name);
            if (families.Any(type.IsSubclassOf))
                Add(type, type.FullName!);
        }
    }

    public static void Add(Type type, string name)
    {
        if (type.IsAbstract || type.GetConstructor(Type.EmptyTypes) is null)
            throw new ArgumentException($"{type} cannot be stored as '{name}': it has no public constructor without arguments.");
        if (Types.GetOrAdd(name, type) is var known && known != type)
            throw new ArgumentException($"The stored name '{name}' belongs to {known} and cannot be given to {type} as well.");
        Names.TryAdd(type, name);
    }

    /// <summary>Finds the class behind a stored name, with or without its module, if it is a <paramref name="kind"/>.</summary>
    public static bool TryFind(string name, Type kind, [NotNullWhen(true)] out Type? type)
    {
        int comma = name.IndexOf(',');
        return Types.TryGetValue(comma < 0 ? name : name[..comma].TrimEnd(), out type) && type.IsAssignableTo(kind);
    }

    /// <summary>A new object of the named class, or null if no class of that kind has the name.</summary>
    public static T? Create<T>(string name) where T : class =>
        TryFind(name, typeof(T), out Type? type) ? (T)Activator.CreateInstance(type)! : null;

    /// <summary>The name of this class in files.</summary>
    public static string NameOf(Type type) => Names.TryGetValue(type, out string? name)
        ? name
        : throw new ArgumentException($"{type} has no stored name. Is [StoredName] missing, or was its assembly never added?");

    public static string NameWithModule(Type type) => $"{NameOf(type)}, {Module}";
}
