/*
 * Resolves a member name that a script uses on a .NET type to something the interpreter can call
 * or a constant it can take over. Bind looks the name up by reflection, keeps only members that
 * IsOpen allows, and hands them to LuaBindingCompiler. It returns a usable member or throws a
 * LuaException whose text names the type. Nothing here stores the result, so each call of Bind
 * compiles again.
 */
using System.Reflection;

namespace Vantrel.Engine;

/// <summary>
/// For a constant, Function is null and Constant holds the value.
/// </summary>
internal readonly record struct LuaMember(HostFunction? Function, bool IsMethod, object? Constant = null);

/// <summary>A .NET type as scripts see it. Each member is compiled when a script first uses it.</summary>
internal sealed class LuaClass
{
    private readonly Type _type;
    private readonly Type[] _interfaces;
    private readonly LuaApiAttribute? _api;

    /// <param name="id">Index in the host's list.</param>
    /// <param name="type">The type whose members come first.</param>
    /// <param name="interfaces">Exposed interfaces that add further members.</param>
    public LuaClass(int id, Type type, Type[] interfaces)
    {
        Id = id;
        _type = type;
        _interfaces = interfaces;
        // Stays null for a type without the attribute of its own, and Bind then offers nothing but
        // the Invoke of a delegate.
        _api = IsOpened(type) ? type.GetCustomAttribute<LuaApiAttribute>(inherit: false) : null;
        // Generic types carry their arity in the name, so "Pair`2" becomes "Pair".
        Name = _api?.Name ?? type.Name.Split('`')[0];
    }

    public int Id { get; }
    public string Name { get; }

    /// <summary>Registry reference of the instances' metatable. 0 until a script gets the first instance.</summary>
    public int Metatable { get; set; }

    public static bool IsOpened(Type type) => type.IsDefined(typeof(LuaApiAttribute), inherit: false);

    /// <inheritdoc cref="LuaApiAttribute.IsCopied"/>
    public static bool IsCopied(Type? type)
    {
        // The nearest exposed base class decides, so an instance of an unexposed subclass is
        // treated like its base. Without any, the answer is false.
        while (type is not null && !IsOpened(type))
            type = type.BaseType;
        return type?.GetCustomAttribute<LuaApiAttribute>(inherit: false)!.IsCopied ?? false;
    }

    /// <summary>Whether scripts can use a public member: it must be declared by an exposed type, and not hidden again.</summary>
    public static bool IsOpen(MemberInfo member) =>
        member.DeclaringType is { } declaring && IsOpened(declaring) && !Attribute.IsDefined(member, typeof(NotForLuaAttribute), inherit: true);

    public LuaMember Bind(string name, bool isStatic, bool isSetter)
    {
        if (typeof(System.Delegate).IsAssignableFrom(_type) && name == "Invoke" && !isStatic)
            return new LuaMember(LuaBindingCompiler.Methods([_type.GetMethod(name)!]), IsMethod: true);
        if (_api is not null)
        {
            if (name == "new")
                return BindConstructors();

            // Reflection leaves out inherited static members unless FlattenHierarchy is given.
            BindingFlags flags = BindingFlags.Public | (isStatic ? BindingFlags.Static | BindingFlags.FlattenHierarchy : BindingFlags.Instance);
            MemberInfo[] members = FindMembers(_type, name, flags);
            // Interfaces are asked in order, and only until one has the name, so members of the
            // type itself win.
            for (int i = 0; i < _interfaces.Length && members.Length == 0; i++)
                members = FindMembers(_interfaces[i], name, flags);

            if (members.Length > 0 && members[0] is MethodInfo)
            {
                if (isSetter)
                    throw new LuaException($"{Name}.{name} cannot be replaced");
                // Generic methods are left out because their type arguments are not known here. If
                // no others remain, the loop below finds no getter and the name counts as missing.
                MethodInfo[] methods = [.. members.OfType<MethodInfo>().Where(static method => !method.IsGenericMethodDefinition)];
                if (methods.Length > 0)
                    return new LuaMember(LuaBindingCompiler.Methods(methods), IsMethod: true);
            }
            foreach (MemberInfo member in members)
            {
                // Constants, which include the values of an enum, need no compiled function.
                if (member is FieldInfo { IsLiteral: true } constant && !isSetter)
                    return new LuaMember(null, false, constant.GetValue(null));
                if ((isSetter ? LuaBindingCompiler.Setter(member) : LuaBindingCompiler.Getter(member)) is { } access)
                    return new LuaMember(access, IsMethod: false);
                // The member exists but Setter refused it, which deserves a clearer message than a
                // missing name.
                if (isSetter)
                    throw new LuaException($"{Name}.{name} can only be read");
            }
        }
        throw new LuaException($"{Name} has no '{name}' for scripts");
    }

    private static MemberInfo[] FindMembers(Type type, string name, BindingFlags flags)
    {
        // GetMember on an interface does not return what it inherits from other interfaces, so
        // these are searched too.
        MemberInfo[] members = type.IsInterface
            ? [.. type.GetMember(name, flags), .. type.GetInterfaces().SelectMany(each => each.GetMember(name, flags))]
            : type.GetMember(name, flags);
        // The declaring type counts: ToString is found only if an exposed type overrides it.
        return Array.FindAll(members, IsOpen);
    }

    private LuaMember BindConstructors()
    {
        ConstructorInfo[] constructors = _api!.CanCreate && !_type.IsAbstract ? Array.FindAll(_type.GetConstructors(), IsOpen) : [];
        if (constructors.Length > 0)
            return new LuaMember(LuaBindingCompiler.Methods(constructors), IsMethod: true);
        // Reflection does not list the implicit parameterless constructor of a struct, so one
        // without open constructors is created from its default value.
        if (_api.CanCreate && _type.IsValueType)
            return new LuaMember(LuaBindingCompiler.Create(_type), IsMethod: true);
        throw new LuaException($"scripts cannot make a {Name} themselves");
    }
}
