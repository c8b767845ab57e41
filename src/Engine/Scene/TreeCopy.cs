/*
 * Copies in two passes over the source tree: the first builds each object and component and notes
 * it in its source's Twin, the second copies stored fields, with StoredCopy following Twin to
 * redirect references.
 */
namespace Vantrel.Engine;

/// <summary>Copies a tree of scene objects. The copy is outside the scene until the caller adds it.</summary>
internal static class TreeCopy
{
    public static SceneObject Make(SceneHost host, SceneObject source)
    {
        try
        {
            SceneObject copy = CopyNodes(host, source);
            CopyFields(source);
            return copy;
        }
        finally
        {
            // Runs after a failure too, since a Twin left behind would lead references in a later
            // copy into this one.
            Forget(source);
        }
    }

    /// <summary>Creates all objects and components first, so that every reference has a target.</summary>
    private static SceneObject CopyNodes(SceneHost host, SceneObject source)
    {
        SceneObject copy = SceneObject.CopyOf(source, host);
        source.Twin = copy;
        foreach (SceneComponent component in source.ComponentList)
        {
            var twin = (SceneComponent)Activator.CreateInstance(component.GetType())!;
            component.Twin = twin;
            copy.Attach(twin);
        }

        // Link appends, so children keep their order, and it leaves their local pose alone.
        foreach (Transform child in source.Transform.ChildList)
            CopyNodes(host, child.Object).Transform.Link(copy.Transform);
        return copy;
    }

    private static void CopyFields(SceneObject source)
    {
        // References to nodes outside the tree find no Twin and still lead to the original.
        foreach (SceneComponent component in source.ComponentList)
            component.Metadata.Fields.Copy(component, component.Twin!);
        foreach (Transform child in source.Transform.ChildList)
            CopyFields(child.Object);
    }

    private static void Forget(SceneObject source)
    {
        source.Twin = null;
        foreach (SceneComponent component in source.ComponentList)
            component.Twin = null;
        foreach (Transform child in source.Transform.ChildList)
            Forget(child.Object);
    }
}
