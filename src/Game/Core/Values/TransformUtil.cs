namespace Vantrel.Core;

/// <summary>Points and relatives of a transform.</summary>
public static class TransformUtil
{
    public static Vector3 Trans(Transform transform, Vector3 position) => transform.ToWorld(position);
    public static Vector3 InvTrans(Transform transform, Vector3 position) => transform.ToLocal(position);

    /// <summary>Also true for the transform itself.</summary>
    public static bool IsChildOf(Transform child, Transform potentialParent) => child.IsBelow(potentialParent);
}

public static class VtrExtensions
{
    /// <summary>The children as they are now: the array does not change when they move.</summary>
    public static Transform[] GetChilds(this Transform transform) => [.. transform.Children];
}

public static class WrapperUtil
{
    /// <summary>Gives a part a parent of its own at its place, to turn it about axes that its model has not got.</summary>
    /// <param name="isIdentityRot">The wrapper is turned like the old parent; otherwise like the part.</param>
    public static Transform CreateWrapper(Transform transform, bool isIdentityRot)
    {
        Transform wrapper = Scene.Create("Wrapper", transform.Parent).Transform;
        wrapper.SetLocalPose(transform.LocalPosition, isIdentityRot ? Quaternion.Identity : transform.LocalRotation);
        transform.SetParent(wrapper);
        return wrapper;
    }
}
