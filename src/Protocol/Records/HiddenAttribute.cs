namespace Vantrel.Protocol;

/// <summary>Hides a password, a token or a key from tools that inspect the running game.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class HiddenAttribute : Attribute;
