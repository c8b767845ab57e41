namespace Vantrel.Engine;

/// <summary>
/// Opens a type to scripts: its public members, those of its base types that are opened too, and, for static classes and enums, its name
/// as a global. A type without it can only be held and passed on.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Struct | AttributeTargets.Interface | AttributeTargets.Enum, Inherited = false)]
public sealed class LuaApiAttribute : Attribute
{
    /// <summary>How scripts call it, if not by the name of the class.</summary>
    public string? Name { get; init; }

    /// <summary>Scripts may make one by calling the name: for plain records that they hand to the game.</summary>
    public bool CanCreate { get; init; }

    /// <summary>
    /// The record may be the player's own. Scripts get copies, and what they hand in is copied again: whatever they do to one, the game's stays
    /// as it is.
    /// </summary>
    public bool IsCopied { get; init; }
}

/// <summary>Changes something of the player's. When a script calls the member, that is a proposal, and it happens once the player agrees.</summary>
/// <param name="what">What changes: the key of its name.</param>
[AttributeUsage(AttributeTargets.Method)]
public sealed class AsksPlayerAttribute(string what) : Attribute
{
    public string What => what;
}

/// <summary>Closes one member of an opened type: it takes a path, gives a token, or would let a script harm more than itself.</summary>
[AttributeUsage(AttributeTargets.Method | AttributeTargets.Property | AttributeTargets.Field | AttributeTargets.Constructor | AttributeTargets.Event)]
public sealed class NotForLuaAttribute : Attribute;
