using System.Collections;
using System.Reflection;
using Avalonia.Automation.Peers;
using Avalonia.Controls;
using Avalonia.Controls.Presenters;
using Avalonia.Input.TextInput;

namespace Vantrel.Core.DebugServer;

/// <summary>One field or property of a class.</summary>
public readonly record struct ObjectMember(MemberInfo Info)
{
    public string Name => Info.Name;
    public Type Type => Info is FieldInfo member ? member.FieldType : ((PropertyInfo)Info).PropertyType;
    public Type DeclaringType => Info.DeclaringType!;
    public bool IsHidden => Info.IsDefined(typeof(HiddenAttribute));
    public bool CanWrite => !IsHidden && (Info is FieldInfo { IsInitOnly: false } || Info is PropertyInfo { CanWrite: true });

    public bool IsHiddenIn(object? target) => IsHidden || ObjectReflector.IsSecret(target);

    /// <summary>Reads the member's value. If a getter throws an exception, it is passed on without a wrapper.</summary>
    /// <param name="target">Null for a static member.</param>
    public object? Read(object? target) => Info is FieldInfo field
        ? field.GetValue(target)
        : ((PropertyInfo)Info).GetValue(target, BindingFlags.DoNotWrapExceptions, null, null, null);

    public void Write(object target, object? value)
    {
        if (Info is FieldInfo field)
            field.SetValue(target, value);
        else
            ((PropertyInfo)Info).SetValue(target, value, BindingFlags.DoNotWrapExceptions, null, null, null);
    }
}

/// <summary>
/// Reflection for the debugging tools. Members that are <see cref="HiddenAttribute">hidden</see> are listed, but neither read nor written.
/// </summary>
public static class ObjectReflector
{
    private const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
    private const BindingFlags Any = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;
    private const BindingFlags OpenStatic = BindingFlags.Static | BindingFlags.Public | BindingFlags.FlattenHierarchy;

    private static readonly Dictionary<string, List<ObjectMember>> Singletons = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>
    /// Whether the object belongs to a password field. No member of such an object may be read, written or called: a single change could make
    /// it show the password.
    /// </summary>
    public static bool IsSecret(object? target) => target switch
    {
        TextBox field => field.PasswordChar != '\0',
        TextPresenter line => line.PasswordChar != '\0',
        TextInputMethodClient typing => IsSecret(typing.TextViewVisual),
        ControlAutomationPeer reader => IsSecret(reader.Owner),
        _ => false
    };

    /// <summary>The class itself and its base classes except object, in this order.</summary>
    public static IEnumerable<Type> GetBaseTypes(Type type)
    {
        for (Type? level = type; level is not null && level != typeof(object); level = level.BaseType)
            yield return level;
    }

    /// <summary>All instance fields, beginning with those of the class itself.</summary>
    public static IEnumerable<ObjectMember> Fields(Type type) =>
        GetBaseTypes(type).SelectMany(static level => level.GetFields(Declared)).Select(static field => new ObjectMember(field));

    public static IEnumerable<ObjectMember> PublicFields(Type type) =>
        type.GetFields(BindingFlags.Instance | BindingFlags.Public).Select(static field => new ObjectMember(field));

    /// <summary>The readable public properties.</summary>
    public static IEnumerable<ObjectMember> PublicProperties(Type type) => type.GetProperties(BindingFlags.Instance | BindingFlags.Public)
        .Where(static property => IsReadable(property)).Select(static property => new ObjectMember(property));

    /// <summary>The field of this exact name, else the property.</summary>
    public static ObjectMember? Find(Type type, string name) => FindField(type, name) ?? FindProperty(type, name);

    public static ObjectMember? FindField(Type type, string name)
    {
        foreach (Type level in GetBaseTypes(type))
        {
            if (level.GetField(name, Declared) is { } field)
                return new ObjectMember(field);
        }

        return null;
    }

    public static ObjectMember? FindProperty(Type type, string name)
    {
        foreach (Type level in GetBaseTypes(type))
        {
            if (level.GetProperty(name, Declared) is { } property && property.GetIndexParameters().Length == 0)
                return new ObjectMember(property);
        }

        return null;
    }

    /// <summary>Instance methods that can be called, beginning with those of the class itself, without accessors of hidden members.</summary>
    public static IEnumerable<MethodInfo> Methods(Type type) => GetBaseTypes(type).SelectMany(static level => level.GetMethods(Declared))
        .Where(static method => !method.IsGenericMethodDefinition && !IsAccessorOfHidden(method));

    /// <summary>The object in the static member "Instance" of a class.</summary>
    public static object? FindSingleton(string typeName)
    {
        if (!Singletons.TryGetValue(typeName, out List<ObjectMember>? places))
            Singletons.Add(typeName, places = FindInstances(typeName));

        foreach (ObjectMember member in places)
        {
            // Check first: reading the instance of a manager that does not exist logs an error.
            bool isThere = member.DeclaringType.GetProperty("IsValid", OpenStatic)?.GetValue(null) is not false;
            if (isThere && member.Read(null) is { } instance)
                return instance;
        }

        return null;
    }

    /// <summary>Whether values of this type are shown as text, without a list of their members.</summary>
    public static bool IsSimpleType(Type type) => type.IsPrimitive || type.IsEnum || type == typeof(string) || type == typeof(decimal) || type == typeof(Color)
        || type == typeof(Vector2) || type == typeof(Vector3) || type == typeof(Vector4) || type == typeof(Quaternion);

    /// <summary>The number of things in a collection, or null for anything else.</summary>
    public static int? CountOf(object value) => value switch
    {
        ICollection collection => collection.Count,
        IEnumerable and not string when value.GetType().GetProperty("Count")?.GetValue(value) is int count => count,
        _ => null
    };

    internal static bool IsReadable(PropertyInfo property) =>
        property.GetMethod is not null && property.GetIndexParameters().Length == 0 && !property.PropertyType.IsByRefLike && !property.PropertyType.IsPointer && !BlocksOnTask(property);

    /// <summary>
    /// Whether the property is the result of a task. Reading it could block the game's thread, which most running tasks need to complete: a
    /// deadlock. The fields of a completed task contain the result, too.
    /// </summary>
    private static bool BlocksOnTask(PropertyInfo property) => property.Name == "Result" && property.DeclaringType is { IsGenericType: true } owner
        && (owner.GetGenericTypeDefinition() == typeof(Task<>) || owner.GetGenericTypeDefinition() == typeof(ValueTask<>));

    private static bool IsAccessorOfHidden(MethodInfo method) =>
        method.IsSpecialName && method.DeclaringType!.GetProperties(Any).Any(property => property.IsDefined(typeof(HiddenAttribute)) && property.GetAccessors(nonPublic: true).Contains(method));

    /// <summary>Searches only the game's own assemblies: searching all takes seconds, and other singletons are of no use here.</summary>
    private static List<ObjectMember> FindInstances(string typeName) =>
    [
        .. GameStart.Assemblies.Append(typeof(SceneHost).Assembly).Append(typeof(WireRecord).Assembly).SelectMany(static assembly => assembly.GetTypes())
            .Where(type => type.Name.Equals(typeName, StringComparison.OrdinalIgnoreCase) && !type.ContainsGenericParameters)
            .Select(static type => (MemberInfo?)type.GetProperty("Instance", OpenStatic) ?? type.GetField("Instance", OpenStatic)).OfType<MemberInfo>()
            .Select(static place => new ObjectMember(place))
    ];
}
