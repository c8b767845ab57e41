namespace Vantrel.Core;

/// <summary>Proxy of a module or plate in the views into a vehicle.</summary>
public sealed class DamageReplayInternalModule : SceneComponent, IIndex
{
    private long _index;

    public MeshRenderer meshRenderer { get; private set; } = null!;

    /// <summary>Index of the module that it shows.</summary>
    public void SetIndex(long index) => _index = index;
    public long GetIndex() => _index;

    protected override void OnCreated() => meshRenderer = Object.Get<MeshRenderer>()!;
}
