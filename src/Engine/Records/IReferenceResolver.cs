namespace Vantrel.Engine;

/// <summary>
/// Finds the objects that the references in a file name: assets as in <c>"bundle#path"</c>, objects of the same tree as in
/// <c>"@path:Component"</c>.
/// </summary>
public interface IReferenceResolver
{
    /// <summary>Finds a <paramref name="kind"/> by its reference. If there is none, throws <see cref="BadDataException"/> or returns null.</summary>
    object? Find(string reference, Type kind);
}
