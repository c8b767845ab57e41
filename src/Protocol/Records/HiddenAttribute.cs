namespace Vantrel.Protocol;

/// <summary>Keeps a password, a token or a key from everybody who looks into the running game.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class HiddenAttribute : Attribute;
