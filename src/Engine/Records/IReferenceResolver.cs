namespace Vantrel.Engine;

/// <summary>
/// Leads from the references in a file to the things they name. Assets are written as
/// <c>{"$ref": "bundle#path"}</c>, what lies in the same tree as <c>"@path:Component"</c>.
/// </summary>
public interface IReferenceResolver
{
    /// <summary>The named thing, which is a <paramref name="kind"/>. Throws <see cref="BadDataException"/> if there is none.</summary>
    object? Find(string reference, Type kind);
}
