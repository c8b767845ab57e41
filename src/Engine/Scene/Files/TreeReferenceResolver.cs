namespace Vantrel.Engine;

/// <summary>Resolves references in the files of one tree: <c>@Canvas/Error:Text</c> lies within the tree, all others are assets.</summary>
internal sealed class TreeReferenceResolver(SceneObject root, IReferenceResolver? assets) : IReferenceResolver
{
    public object? Find(string reference, Type kind)
    {
        if (reference.StartsWith('@'))
            return TreePath.Find(root, reference[1..], kind);
        if (assets is null)
            throw new BadDataException($"'{reference}' cannot be found: this file was opened without assets");
        return assets.Find(reference, kind);
    }
}
