namespace Vantrel.Engine;

/// <summary>
/// Marks a private field or a property that scene files store, copies take along and inspectors show. Most public fields are stored anyway.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class StoredAttribute : Attribute;

/// <summary>Marks a field that is neither stored in files nor copied.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;

/// <summary>
/// Omits the field from the text of a record while it is null, so that a reader can tell a value that was never set from an empty one.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class LeftOutIfNullAttribute : Attribute;
