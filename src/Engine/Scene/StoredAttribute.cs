namespace Vantrel.Engine;

/// <summary>
/// Marks a private field or a property that scene files hold, copies take along and inspectors show.
/// Public fields are stored anyway.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class StoredAttribute : Attribute;

/// <summary>Marks a public field that belongs to one life only: no file holds it and no copy takes it along.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;

/// <summary>Records leave the field out of their text while it is null, so that a reader can tell "never" from "nothing".</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class LeftOutIfNullAttribute : Attribute;
