namespace Vantrel.Engine;

/// <summary>A component that can be drawn at some LODs only; <see cref="LodGroup"/> tells it at which.</summary>
public interface ILodRenderer
{
    /// <summary>The component's bounds in the world, even while it is hidden.</summary>
    Bounds Bounds { get; }

    /// <param name="detail">Chooses the LOD for each view; null shows the component at every size.</param>
    /// <param name="levels">A bit for each LOD at which the component is shown.</param>
    void SetLod(LodSelector? detail, byte levels);
}
