namespace Vantrel.Engine;

/// <summary>
/// Exposes a type to scripts: its public members, and those of exposed base types. Scripts can usually only store and pass on objects of
/// other types.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Interface | AttributeTargets.Enum, Inherited = false)]
public sealed class LuaApiAttribute : Attribute
{
    /// <summary>Name of the type in scripts, if it differs from that of the class.</summary>
    public string? Name { get; init; }

    /// <summary>Whether scripts may create instances by calling the name.</summary>
    public bool CanCreate { get; init; }

    /// <summary>
    /// Whether the record may be the player's own. Scripts then get copies, and records that they pass in are copied again, so that they can
    /// never change the original.
    /// </summary>
    public bool IsCopied { get; init; }
}

/// <summary>
/// Marks a method that changes something of the player's. A call by a script is only a proposal, and takes effect once the player
/// agrees.
/// </summary>
/// <param name="what">Localization key for the name of what changes.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AsksPlayerAttribute(string what) : Attribute
{
    public string What => what;
}

/// <summary>Hides a member of an exposed type, for example because it takes a path.</summary>
[AttributeUsage(AttributeTargets.Method | AttributeTargets.Property | AttributeTargets.Field | AttributeTargets.Constructor | AttributeTargets.Event)]
public sealed class NotForLuaAttribute : Attribute;
