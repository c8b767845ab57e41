namespace Vantrel.Core;

public static class TransformAPI
{
    /// <summary>Puts an empty object into the scene.</summary>
    public static Transform CreateTransform(string name) => Scene.Create(name).Transform;
}
