namespace CustomAttributes;

/// <summary>Label of a field in inspectors: a text key.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class LocalizedLabelAttribute(string text) : Attribute
{
    public string Text => text;
}
