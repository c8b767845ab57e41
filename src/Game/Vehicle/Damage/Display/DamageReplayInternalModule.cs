namespace Vantrel.Core;

/// <summary>A mesh in the views into a unit, such as the proxy of a module or plate.</summary>
public sealed class DamageReplayInternalModule : SceneComponent, IIndex
{
    private long _index;

    public MeshRenderer meshRenderer { get; private set; } = null!;

    /// <summary>Sets the index of the module that this mesh shows.</summary>
    public void SetIndex(long index) => _index = index;
    public long GetIndex() => _index;

    protected override void OnCreated() => meshRenderer = Object.Get<MeshRenderer>()!;
}
