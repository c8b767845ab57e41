namespace Vantrel.Engine;

/// <summary>
/// Where the element of a field stands in a canvas screen: the names from the root down, as in "Image/#btn_Accept".
/// Elements without a name are no part of the path.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AtAttribute(string path) : Attribute
{
    public string Path { get; } = path;
}
