/*
 * Adds up real frame times, calls Warm once when the warm-up ends, and calls Done in each frame
 * from Seconds on, a span that includes the warm-up.
 */
using Vantrel.Engine;

namespace Vantrel.Bench;

/// <summary>Records the duration of frames, after a second of warm-up.</summary>
public sealed class FrameMeter : SceneComponent
{
    private const float WarmUp = 1;
    private float _elapsed;

    public List<double> Frames = [];
    public double Seconds;
    public Action Warm = () => { };
    public Action Done = () => { };

    protected override void OnFrame(float dt)
    {
        // Taken before the addition, so the frame that ends the warm-up is not recorded.
        bool wasWarm = _elapsed >= WarmUp;
        _elapsed += GameTime.RealDelta;
        if (wasWarm)
            Frames.Add(GameTime.RealDelta * 1000);
        else if (_elapsed >= WarmUp)
            Warm();

        if (_elapsed >= Seconds)
            Done();
    }
}
