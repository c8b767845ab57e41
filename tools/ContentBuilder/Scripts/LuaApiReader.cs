/*
 * Builds the script reference by joining reflection with the compiler's XML documentation. Read
 * creates a reader, whose constructor loads the comments into a dictionary, then describes each
 * marked type and its open members. IdOf rebuilds the compiler's documentation IDs, which are the
 * keys to that dictionary, while LuaTypeName and PlainWord turn .NET types into the words that
 * scripters see. A wrong ID raises no error: the description just stays empty.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Reads the script API from the classes that are open to scripts and from the comments in the code.</summary>
public sealed partial class LuaApiReader
{
    /// <summary>
    /// DeclaredOnly keeps inherited members out, so they are not repeated under every derived
    /// class.
    /// </summary>
    private const BindingFlags Own = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.DeclaredOnly;

    /// <summary>
    /// Decides both which types are searched and which comment files are loaded, so a new assembly
    /// with script classes belongs here and needs its XML file beside it.
    /// </summary>
    private static readonly Assembly[] Assemblies = [typeof(GameAPI).Assembly, typeof(LuaHost).Assembly];
    private static readonly NullabilityInfoContext Nullability = new();

    /// <summary>
    /// Keyed by documentation ID with its prefix, such as "T:" for a type or "M:" for a method.
    /// </summary>
    private readonly Dictionary<string, XElement> _comments = [];

    private LuaApiReader()
    {
        // A missing XML file throws here. If an ID occurs twice, the later entry replaces the
        // earlier.
        foreach (XElement member in CommentFiles.SelectMany(static file => XDocument.Load(file).Descendants("member")))
            _comments[member.Attribute("name")!.Value] = member;
    }

    /// <summary>XML documentation files, which the compiler writes beside the assemblies.</summary>
    public static IReadOnlyList<string> CommentFiles => [.. Assemblies.Select(static assembly => Path.ChangeExtension(assembly.Location, ".xml"))];

    /// <summary>Reads the script API: first the static classes whose names end in "API", then all other types.</summary>
    public static LuaApiDoc Read()
    {
        var reader = new LuaApiReader();
        // False sorts before true, so negating IsFront puts the fronts first. The count of type
        // arguments settles ties between a plain and a generic type of the same name.
        return new LuaApiDoc
        {
            classes =
            [
                .. from type in Assemblies.SelectMany(static assembly => assembly.GetTypes())
                   where type.IsDefined(typeof(LuaApiAttribute), inherit: false)
                   orderby !IsFront(type), NameOf(type), type.GetGenericArguments().Length
                   select reader.Describe(type)
            ]
        };
    }

    /// <summary>
    /// The runtime has no flag for a static class; it appears as both abstract and sealed.
    /// </summary>
    public static bool IsFront(Type type) => type is { IsAbstract: true, IsSealed: true } && type.Name.EndsWith("API", StringComparison.Ordinal);

    /// <summary>
    /// The attribute's name wins. Otherwise the .NET name loses its arity suffix, so "Box`1"
    /// becomes "Box".
    /// </summary>
    private static string NameOf(Type type) => type.GetCustomAttribute<LuaApiAttribute>(inherit: false)?.Name ?? type.Name.Split('`')[0];

    private LuaApiClassDoc Describe(Type type)
    {
        // The sentences below are added to the summary one after another. Trim removes the leading
        // space that appears when there is no summary.
        string description = Text(_comments.GetValueOrDefault("T:" + IdOf(type))?.Element("summary"));
        if (type.IsEnum)
            description = $"{description} One of {string.Join(", ", type.GetEnumNames())}.".Trim();
        if (type.GetCustomAttribute<LuaApiAttribute>(inherit: false) is { IsCopied: true })
            description = $"{description} Scripts get copies.".Trim();
        if (type.GetCustomAttribute<LuaApiAttribute>(inherit: false) is { CanCreate: true })
            description = $"{description} `{NameOf(type)}()` makes one.".Trim();
        // Interfaces inherited from a base class count too, and only the first event source found
        // is described. Generic types are passed over.
        if (!type.IsGenericType && Array.Find(type.GetInterfaces(), static one => one.IsGenericType && one.GetGenericTypeDefinition() == typeof(IEventSource<>)) is { } calls)
            description = $"{description} `AddListener({LuaTypeName(calls.GetGenericArguments()[0])})` hears it.".Trim();
        // An enumeration gets no members, because its values already stand in the description and
        // reflection would list them again as fields.
        return new LuaApiClassDoc
        {
            name = NameOf(type),
            fullName = IdOf(type),
            description = description,
            methods = type.IsEnum ? [] : [.. type.GetMembers(Own).Where(IsOpen).Select(Describe)]
        };
    }

    /// <summary>
    /// Leaves out property accessors and operators through IsSpecialName, and overrides of object's
    /// methods, such as ToString, through their base definition. Indexers, constructors, events and
    /// nested types are left out as well.
    /// </summary>
    private static bool IsOpen(MemberInfo member) => !Attribute.IsDefined(member, typeof(NotForLuaAttribute), inherit: true) && member switch
    {
        MethodInfo method => method is { IsSpecialName: false, IsGenericMethodDefinition: false } && method.GetBaseDefinition().DeclaringType != typeof(object),
        PropertyInfo property => property.GetIndexParameters().Length == 0,
        FieldInfo => true,
        _ => false
    };

    /// <summary>
    /// A property or field yields only its type. For a method, out parameters turn into results and
    /// a task turns into a callback: bool TryFind(int id, out string name) is listed with the
    /// parameter "id: number" and the results "boolean, string".
    /// </summary>
    private LuaApiMethodDoc Describe(MemberInfo member)
    {
        XElement? comment = CommentOf(member);
        var text = new LuaApiMethodDoc { name = member.Name, description = Text(comment?.Element("summary")), returnDescription = Text(comment?.Element("returns")) };
        if (member is not MethodInfo method)
        {
            text.isValue = true;
            text.returnType = member is PropertyInfo property
                ? LuaTypeName(property.PropertyType, Nullability.Create(property))
                : LuaTypeName(((FieldInfo)member).FieldType, Nullability.Create((FieldInfo)member));
            return text;
        }

        if (method.IsDefined(typeof(AsksPlayerAttribute)))
            text.description = $"{text.description} The player is asked first.".Trim();
        ParameterInfo[] parameters = method.GetParameters();
        // Skips what a script does not pass in: out parameters and cancellation tokens. A
        // parameter with a default gets " or nil", unless its type is nullable and LuaTypeName has
        // added that already; so "int count = 1" and "int? count = null" both read "number or
        // nil".
        text.parameters.AddRange(parameters.Where(static parameter => !parameter.IsOut && parameter.ParameterType != typeof(CancellationToken))
            .Select(parameter => new LuaApiParamDoc
            {
                name = parameter.Name!,
                type = LuaTypeName(parameter.ParameterType, Nullability.Create(parameter))
                    + (parameter.HasDefaultValue && Nullability.Create(parameter).WriteState != NullabilityState.Nullable ? " or nil" : ""),
                description = Text(comment?.Elements("param").FirstOrDefault(one => one.Attribute("name")?.Value == parameter.Name))
            }));

        // A ref parameter is listed both as a parameter and as a result; an in parameter is only
        // read, so it is no result.
        List<string> results = [.. parameters.Where(static parameter => parameter.ParameterType.IsByRef && !parameter.IsIn)
            .Select(static parameter => LuaTypeName(parameter.ParameterType, Nullability.Create(parameter)))];
        // The value of a task reaches the script through a callback, not as a result. Task<int>
        // gives "function(number) or nil" as the last parameter, and a plain Task gives
        // "function() or nil".
        if (typeof(Task).IsAssignableFrom(method.ReturnType))
        {
            string result = method.ReturnType.IsGenericType
                ? LuaTypeName(method.ReturnType.GetGenericArguments()[0], Nullability.Create(method.ReturnParameter).GenericTypeArguments[0])
                : "";
            text.parameters.Add(new LuaApiParamDoc { name = "callback", type = $"function({result}) or nil", description = "Called when it is done." });
        }
        else if (method.ReturnType != typeof(void))
        {
            // The method's own return value stands before the values of its out and ref
            // parameters.
            results.Insert(0, LuaTypeName(method.ReturnType, Nullability.Create(method.ReturnParameter)));
        }

        text.returnType = string.Join(", ", results);
        return text;
    }

    /// <summary>The comment of a member, or of the one that it overrides or refers to.</summary>
    private XElement? CommentOf(MemberInfo member)
    {
        // A cref on inheritdoc is followed one step only. Otherwise a method without a summary
        // takes the comment of its first declaration in the base classes, and keeps its own if
        // there is none. Properties and fields do not look at base classes.
        XElement? comment = _comments.GetValueOrDefault(IdOf(member));
        if (comment?.Element("inheritdoc")?.Attribute("cref") is { } other)
            return _comments.GetValueOrDefault(other.Value);
        return comment?.Element("summary") is null && member is MethodInfo method && method.GetBaseDefinition() is { } inherited && inherited != method
            ? _comments.GetValueOrDefault(IdOf(inherited)) ?? comment
            : comment;
    }

    /// <summary>Name of a type in scripts.</summary>
    private static string LuaTypeName(Type type, NullabilityInfo? info = null)
    {
        // A by-ref type is unwrapped first, as its element type carries the real name. Nullable
        // value types show in the type itself, but nullable reference types only in info; without
        // info, as for the elements of a list, no " or nil" is added.
        if (type.IsByRef)
            type = type.GetElementType()!;
        string word = Nullable.GetUnderlyingType(type) is { } inner ? LuaTypeName(inner) : PlainWord(type);
        return Nullable.GetUnderlyingType(type) is not null || !type.IsValueType && info?.ReadState == NullabilityState.Nullable ? word + " or nil" : word;
    }

    /// <summary>
    /// The order of the tests matters, because the general cases at the end would also accept
    /// delegates, lists and enumerations.
    /// </summary>
    private static string PlainWord(Type type)
    {
        if (type.IsGenericParameter)
            return "value";
        if (typeof(System.Delegate).IsAssignableFrom(type) && type.GetMethod("Invoke") is { } call)
            return $"function({string.Join(", ", call.GetParameters().Select(static parameter => LuaTypeName(parameter.ParameterType)))})";
        if (type.IsArray)
            return $"list of {LuaTypeName(type.GetElementType()!)}";
        // A class derived directly from List<T> is described as that list, not by its own name.
        if (type.BaseType is { IsGenericType: true } list && list.GetGenericTypeDefinition() == typeof(List<>))
            return LuaTypeName(list);
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(ValueTuple<,>))
            return $"{{{string.Join(", ", type.GetGenericArguments().Select(static part => LuaTypeName(part)))}}}";
        // One type argument means a list, and more, as in Dictionary<string, int>, mean a table.
        if (type.IsGenericType && type != typeof(string) && typeof(System.Collections.IEnumerable).IsAssignableFrom(type) && type.Namespace == "System.Collections.Generic")
            return type.GetGenericArguments() is [var item] ? $"list of {LuaTypeName(item)}" : "table";
        // Must come before the type code, which for an enumeration is that of its underlying
        // number and would give "number".
        if (type.IsEnum)
            return NameOf(type);
        return Type.GetTypeCode(type) switch
        {
            TypeCode.Boolean => "boolean",
            TypeCode.String or TypeCode.Char => "string",
            TypeCode.Object => type == typeof(object) ? "value" : NameOf(type),
            _ => "number"
        };
    }

    /// <summary>
    /// Follows the compiler's format exactly, as the result is a dictionary key. A method M(int) of
    /// class A.B gives "M:A.B.M(System.Int32)".
    /// </summary>
    private static string IdOf(MemberInfo member) => member switch
    {
        MethodInfo method => $"M:{IdOf(Definition(method).DeclaringType!)}.{method.Name}{ParametersOf(Definition(method))}",
        PropertyInfo property => $"P:{IdOf(property.DeclaringType!)}.{property.Name}",
        _ => $"F:{IdOf(member.DeclaringType!)}.{member.Name}"
    };

    /// <summary>Comments belong to the generic class, not to a constructed one.</summary>
    private static MethodInfo Definition(MethodInfo method) => method.DeclaringType is { IsConstructedGenericType: true } type
        ? (MethodInfo)MethodBase.GetMethodFromHandle(method.MethodHandle, type.GetGenericTypeDefinition().TypeHandle)!
        : method;

    /// <summary>
    /// A method without parameters has no brackets in its ID, not an empty pair.
    /// </summary>
    private static string ParametersOf(MethodInfo method) =>
        method.GetParameters() is { Length: > 0 } parameters ? $"({string.Join(",", parameters.Select(static parameter => IdOf(parameter.ParameterType)))})" : "";

    /// <summary>
    /// Type parameters come first because their FullName is null. One backtick marks a parameter of
    /// the class; generic methods, which would need two, are filtered out by IsOpen. An array adds
    /// "[]", a by-ref type "@", and the "+" of a nested type becomes a dot.
    /// </summary>
    private static string IdOf(Type type)
    {
        if (type.IsGenericParameter)
            return "`" + type.GenericParameterPosition;
        if (type.IsByRef)
            return IdOf(type.GetElementType()!) + "@";
        if (type.IsArray)
            return IdOf(type.GetElementType()!) + "[]";
        if (!type.IsConstructedGenericType)
            return type.FullName!.Replace('+', '.');
        // Constructed types list their arguments in braces, so List<int> becomes
        // "System.Collections.Generic.List{System.Int32}".
        return $"{type.GetGenericTypeDefinition().FullName!.Split('`')[0].Replace('+', '.')}{{{string.Join(",", type.GetGenericArguments().Select(IdOf))}}}";
    }

    private static string Text(XElement? element)
    {
        if (element is null)
            return "";
        // Walks nested nodes too, so text inside other tags is kept. A reference has no text of
        // its own and is replaced by its short name: "M:A.B.Find(System.Int32)" is cut at the
        // bracket, then reduced to "Find". Without the cut, the last dot would lie among the
        // parameters.
        string text = string.Concat(element.DescendantNodes().Select(static node => node switch
        {
            XText plain => plain.Value,
            XElement { Name.LocalName: "see" or "paramref" } reference => LastWord().Match(
                ((string?)reference.Attribute("cref") ?? (string?)reference.Attribute("name") ?? (string?)reference.Attribute("langword") ?? "")
                    .Split('(')[0]).Value,
            _ => ""
        }));
        return Spaces().Replace(text, " ").Trim();
    }

    /// <summary>
    /// Collapses the line breaks and indentation of the XML, so a description fits on one line of
    /// the page.
    /// </summary>
    [GeneratedRegex(@"\s+")]
    private static partial Regex Spaces();

    /// <summary>
    /// Takes what follows the last dot or colon; the colon matters for a name without a namespace,
    /// such as "T:Team". An empty input gives an empty match.
    /// </summary>
    [GeneratedRegex(@"[^.:]*$")]
    private static partial Regex LastWord();
}
