/*
 * Guards the border between Lua scripts and the .NET runtime. Opened gathers the types marked with
 * LuaApiAttribute, Values splits a member into the types and names it takes or gives, and IsClosed
 * judges each of these pairs. Because the types are found by reflection, a newly marked class is
 * checked without a change here. The second test creates a real Lua state and expects no error in
 * the log meanwhile.
 */
using System.Reflection;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Lua;

/// <summary>Checks by reflection what scripts can reach: new members of an exposed class are exposed, too.</summary>
public sealed class LuaReachTests
{
    /// <summary>
    /// Compared as beginnings of a namespace, so "System.IO" also covers "System.IO.Compression".
    /// </summary>
    private static readonly string[] Closed = ["System.IO", "System.Reflection", "System.Diagnostics", "System.Net", "System.Runtime", "Microsoft"];
    /// <summary>
    /// These words matter for strings alone and are looked for anywhere in the name, in any case: a
    /// string called modPath is reported, an int of that name is not.
    /// </summary>
    private static readonly string[] ClosedNames = ["path", "folder", "directory", "uri", "url", "token", "password", "assembly"];

    /// <summary>Paths through the scene, not on the disk.</summary>
    private static readonly string[] ScenePaths = ["Transform.Find", "HitBox.parentPath"];

    /// <summary>
    /// With inherit set to false, a class counts as opened by its own attribute and not by that of
    /// its base class.
    /// </summary>
    private static IEnumerable<Type> Opened =>
        new[] { typeof(LuaHost).Assembly, typeof(LuaBridgeManager).Assembly }.SelectMany(static assembly => assembly.GetTypes())
            .Where(static type => type.IsDefined(typeof(LuaApiAttribute), inherit: false));

    [Fact]
    public void No_opened_member_takes_or_gives_a_file_an_address_or_a_way_into_the_runtime()
    {
        // DeclaredOnly reports a member at the type that declares it, which is also the name that
        // ScenePaths has to use. Distinct merges overloads that would give the same line.
        string[] leaks = [.. Opened.SelectMany(static type => type.GetMembers(BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly))
            .Where(static member => !ScenePaths.Contains($"{member.DeclaringType!.Name}.{member.Name}") &&
                !Attribute.IsDefined(member, typeof(NotForLuaAttribute), inherit: true))
            .SelectMany(static member => Values(member).Where(static value => IsClosed(value.Type, value.Name)).Select(value => $"{member.DeclaringType!.Name}.{member.Name}: {value.Type.Name} {value.Name}"))
            .Distinct().Order()];
        Assert.True(leaks.Length == 0, string.Join("\n", leaks));
    }

    [Fact]
    public void All_opened_types_have_names_of_their_own()
    {
        var errors = new List<string>();
        void Note(EngineLogEntry entry)
        {
            if (entry.Level == EngineLogLevel.Error)
                errors.Add(entry.Message);
        }

        EngineLog.Written += Note;
        // The handler is removed inside the block, before the state is disposed, so errors count
        // only while the state is being created. The event is static and would otherwise keep
        // reporting to this list.
        using (LuaBridgeManager.CreateState())
            EngineLog.Written -= Note;
        Assert.Empty(errors);
    }

    /// <summary>
    /// Accessors are methods with a special name and are skipped, since the property itself already
    /// stands for them.
    /// </summary>
    private static IEnumerable<(Type Type, string Name)> Values(MemberInfo member) => member switch
    {
        FieldInfo field => [(field.FieldType, field.Name)],
        PropertyInfo property => [(property.PropertyType, property.Name)],
        MethodInfo { IsSpecialName: false } method => method.GetParameters().Select(static parameter => (parameter.ParameterType, parameter.Name!)).Append((method.ReturnType, "")),
        _ => []
    };

    private static bool IsClosed(Type type, string name)
    {
        if (type == typeof(CancellationToken))
            return false;   // scripts never see them
        // Arrays, by-reference parameters and pointers are unwrapped step by step: string[]&
        // becomes string[] and then string.
        while (type.HasElementType)
            type = type.GetElementType()!;
        // The name goes along to the type arguments, so a List<string> called folders is caught
        // just like a string of that name, and a List<FileInfo> by its namespace.
        if (type.IsGenericType && type.GetGenericArguments().Any(argument => IsClosed(argument, name)))
            return true;
        // Type and nint live in the namespace System, which can't be closed as a whole, so they
        // are compared one by one.
        return type == typeof(Type) || type == typeof(LuaHost) || type == typeof(nint) ||
            Array.Exists(Closed, space => type.Namespace?.StartsWith(space, StringComparison.Ordinal) == true) ||
            type == typeof(string) && Array.Exists(ClosedNames, closed => name.Contains(closed, StringComparison.OrdinalIgnoreCase));
    }
}
