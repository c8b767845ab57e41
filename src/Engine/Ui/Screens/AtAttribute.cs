namespace Vantrel.Engine;

/// <summary>
/// Path to the element for a field of a canvas screen: the names from the root down, as in "Image/#btn_Accept". Elements without
/// a name are no part of the path.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AtAttribute(string path) : Attribute
{
    public string Path { get; } = path;
}
