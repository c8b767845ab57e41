namespace Vantrel.Engine;

/// <summary>A component whose mesh has blend shapes that animations may open and close.</summary>
public interface IBlendShapes
{
    /// <param name="shape">Number in <see cref="Mesh.BlendShapes"/>.</param>
    /// <param name="weight">0 closed to 1 fully open.</param>
    void SetShapeWeight(int shape, float weight);
}
