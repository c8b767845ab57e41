namespace Vantrel.Core;

/// <summary>Places in the scene.</summary>
[LuaApi]
public static class TransformAPI
{
    /// <summary>Puts an empty object into the scene. It goes with the map.</summary>
    public static Transform CreateTransform(string name) => Scene.Create(name).Transform;
}
