namespace Vantrel.Core;

/// <summary>Helpers for positions and the hierarchy of transforms.</summary>
public static class TransformUtil
{
    public static Vector3 Trans(Transform transform, Vector3 position) => transform.ToWorld(position);
    public static Vector3 InvTrans(Transform transform, Vector3 position) => transform.ToLocal(position);

    /// <summary>Whether the child is below the other transform, or is that transform itself.</summary>
    public static bool IsChildOf(Transform child, Transform potentialParent) => child.IsBelow(potentialParent);
}

public static class VtrExtensions
{
    /// <summary>A snapshot of the children: the array does not change when they move.</summary>
    public static Transform[] GetChilds(this Transform transform) => [.. transform.Children];
}

public static class WrapperUtil
{
    /// <summary>Inserts a new parent at the part's position, so that the part can turn about axes which its model lacks.</summary>
    /// <param name="isIdentityRot">True if the wrapper has the rotation of the old parent, false for that of the part.</param>
    public static Transform CreateWrapper(Transform transform, bool isIdentityRot)
    {
        Transform wrapper = Scene.Create("Wrapper", transform.Parent).Transform;
        wrapper.SetLocalPose(transform.LocalPosition, isIdentityRot ? Quaternion.Identity : transform.LocalRotation);
        transform.SetParent(wrapper);
        return wrapper;
    }
}
