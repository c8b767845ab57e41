namespace Vantrel.Core;

/// <summary>Combines the requests for the layers that a camera shows.</summary>
public sealed class CameraCullingMaskComponent : SceneComponent
{
    private static readonly List<CameraCullingMaskComponent> LiveOnes = [];

    private Camera _camera = null!;
    private int _forcedLayerBits;
    private int? _overrideMask;

    /// <summary>Raised when a camera begins or ends to force a layer.</summary>
    public static event Action? LayerFlagsChanged;

    /// <summary>All instances, in order of creation.</summary>
    public static IReadOnlyList<CameraCullingMaskComponent> Live => LiveOnes;

    public int BaseMask { get; private set; }

    public static CameraCullingMaskComponent Of(Camera camera) => camera.Object.Get<CameraCullingMaskComponent>() ??
        camera.Object.Add<CameraCullingMaskComponent>(made =>
        {
            made._camera = camera;
            made.BaseMask = camera.CullingMask.Bits;
            LiveOnes.Add(made);
        });

    public static bool IsLayerForcedOnAnyCamera(int layer) => LiveOnes.Exists(one => one.IsLayerForced(layer));

    public void SetBase(int mask)
    {
        BaseMask = mask;
        Apply();
    }

    /// <summary>Temporarily replaces the usual layers.</summary>
    public void SetOverride(int mask)
    {
        _overrideMask = mask;
        Apply();
    }

    public void ClearOverride()
    {
        _overrideMask = null;
        Apply();
    }

    public void Apply() => _camera.CullingMask = _forcedLayerBits | (_overrideMask ?? BaseMask);

    public bool IsLayerForced(int layer) => (_forcedLayerBits & 1 << layer) != 0;

    /// <summary>Shows a layer even if the masks exclude it, or ends that.</summary>
    public void SetLayerForced(int layer, bool forced)
    {
        int bits = forced ? _forcedLayerBits | 1 << layer : _forcedLayerBits & ~(1 << layer);
        if (bits == _forcedLayerBits)
            return;

        _forcedLayerBits = bits;
        Apply();
        LayerFlagsChanged?.Invoke();
    }

    protected override void OnRemoved()
    {
        LiveOnes.Remove(this);
        if (_forcedLayerBits == 0)
            return;

        _forcedLayerBits = 0;
        LayerFlagsChanged?.Invoke();
    }
}
