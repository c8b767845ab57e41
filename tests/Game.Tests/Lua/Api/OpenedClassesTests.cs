using System.Reflection;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class OpenedClassesTests
{
    private static readonly Assembly[] Assemblies = [typeof(LuaHost).Assembly, typeof(GameAPI).Assembly];

    /// <summary>
    /// Types of these namespaces would give scripts access to the player's files, other programs, the network or the whole runtime.
    /// </summary>
    private static readonly string[] ClosedNamespaces = ["System.IO", "System.Net", "System.Reflection", "System.Diagnostics", "System.Runtime", "Microsoft.Win32"];

    [Fact]
    public void Every_opened_class_has_a_name_of_its_own()
    {
        var errors = new List<string>();
        void Note(EngineLogEntry entry)
        {
            if (entry.Level == EngineLogLevel.Error)
                errors.Add(entry.Message);
        }

        using var host = new LuaHost();
        EngineLog.Written += Note;
        foreach (Assembly assembly in Assemblies)
            host.OpenTypes(assembly);
        EngineLog.Written -= Note;
        Assert.Empty(errors);
    }

    [Fact]
    public void No_opened_member_gives_or_takes_a_file_a_token_or_a_type()
    {
        string[] leaks =
        [
            .. from type in Assemblies.SelectMany(static assembly => assembly.GetTypes())
               where type.IsDefined(typeof(LuaApiAttribute), inherit: false)
               from member in type.GetMembers(BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly)
               where !Attribute.IsDefined(member, typeof(NotForLuaAttribute), inherit: true) && member is not MethodInfo { IsSpecialName: true }
               from used in TypesOf(member).SelectMany(Parts)
               where used == typeof(Type) || used == typeof(CancellationTokenSource) || ClosedNamespaces.Any(closed => used.Namespace?.StartsWith(closed, StringComparison.Ordinal) == true)
               select $"{type.Name}.{member.Name}: {used.Name}"
        ];
        Assert.True(leaks.Length == 0, string.Join("\n", leaks));
    }

    [Fact]
    public void No_opened_member_is_named_after_a_path_or_an_address()
    {
        string[] words = ["path", "folder", "directory", "proxy", "server", "http", "address", "subscribe", "FromJson", "LoadData", "LuaEnv"];

        // Allowed names: paths through the scene and over the ground, and a kind of record.
        string[] known = ["Find", "parentPath", "GetBotPathProvider", "PresetServer"];
        string[] leaks =
        [
            .. from type in Assemblies.SelectMany(static assembly => assembly.GetTypes())
               where type.IsDefined(typeof(LuaApiAttribute), inherit: false)
               from member in type.GetMembers(BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly)
               where !Attribute.IsDefined(member, typeof(NotForLuaAttribute), inherit: true) && member is not MethodInfo { IsSpecialName: true }
               let names = (member as MethodInfo)?.GetParameters().Select(static parameter => parameter.Name!) ?? []
               where names.Append(member.Name).Any(name => words.Any(word => name.Contains(word, StringComparison.OrdinalIgnoreCase))) && !known.Contains(member.Name)
               select $"{type.Name}.{member.Name}"
        ];
        Assert.True(leaks.Length == 0, string.Join("\n", leaks));
    }

    private static IEnumerable<Type> TypesOf(MemberInfo member) => member switch
    {
        MethodInfo method => [method.ReturnType, .. method.GetParameters().Select(static parameter => parameter.ParameterType)],
        PropertyInfo property => [property.PropertyType],
        FieldInfo field => [field.FieldType],
        _ => []
    };

    private static IEnumerable<Type> Parts(Type type) =>
        type.HasElementType ? Parts(type.GetElementType()!) : type.IsGenericType ? [type, .. type.GetGenericArguments().SelectMany(Parts)] : [type];
}
