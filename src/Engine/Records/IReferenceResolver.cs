namespace Vantrel.Engine;

/// <summary>
/// Finds the objects that the references in a file name, such as <c>"bundle#path"</c> for an asset or <c>"@path:Component"</c>
/// for an object of the same tree.
/// </summary>
public interface IReferenceResolver
{
    /// <summary>Finds a <paramref name="kind"/> by its reference. If there is none, throws <see cref="BadDataException"/> or returns null.</summary>
    object? Find(string reference, Type kind);
}
