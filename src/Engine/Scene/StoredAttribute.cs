namespace Vantrel.Engine;

/// <summary>Marks a field or property that files store and copies take along. Most public fields are stored anyway.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class StoredAttribute : Attribute;

/// <summary>Excludes a field from the stored ones.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotStoredAttribute : Attribute;

/// <summary>
/// Omits the field from the text of a record while it is null, so that a reader can tell a value that was never set from an empty one.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class LeftOutIfNullAttribute : Attribute;
