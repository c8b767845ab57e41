namespace Vantrel.Engine;

/// <summary>A component that can be shown at some levels of detail only; <see cref="LodGroup"/> tells it at which.</summary>
public interface ILodRenderer
{
    /// <summary>What it would cover in the world if it were shown.</summary>
    Bounds Bounds { get; }

    /// <param name="detail">Chooses the level for each view; null shows it always.</param>
    /// <param name="levels">A bit for each level at which it is shown.</param>
    void SetLod(LodSelector? detail, byte levels);
}
