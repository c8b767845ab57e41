namespace Vantrel.Core;

public struct WheelSkidConfig
{
    public WheelCollider? WheelCollider;

    /// <summary>In metres.</summary>
    public float MarkWidth;
}

/// <summary>Leaves the mark of one track on the ground.</summary>
public sealed class WheelSkid : GameComponent<WheelSkidConfig>, IFixedUpdatable
{
    private const float Opacity = 204 / 255f;

    private int _lastSkid = -1;

    public void FixedUpdate(float step)
    {
        if (Config.WheelCollider?.GetGroundHit(out WheelHit hit) == true && Skidmarks.instance is { } marks)
            _lastSkid = marks.AddSkidMark(hit.Point, hit.Normal, Opacity, Config.MarkWidth, _lastSkid);
        else
            _lastSkid = -1;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _lastSkid = -1;
    }
}
