namespace CustomAttributes;

/// <summary>What inspectors call a field: a text key.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class LocalizedLabelAttribute(string text) : Attribute
{
    public string Text => text;
}
