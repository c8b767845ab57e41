namespace Vantrel.Engine;

/// <summary>References as files of one tree write them: <c>@Canvas/Error:Text</c> within the tree, everything else is an asset.</summary>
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
