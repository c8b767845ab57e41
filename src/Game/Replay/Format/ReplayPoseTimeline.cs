namespace Vantrel.Core.Replay;

/// <summary>Finds the two samples around a time. Going forward costs only the samples passed.</summary>
public sealed class ReplayPoseTimeline<T> where T : class
{
    private List<(uint TimeMs, T Sample)> _samples = [];
    private int _cursor;

    /// <param name="samples">In the order of their times. The caller keeps the list, and may append to it.</param>
    public void Configure(List<(uint TimeMs, T Sample)>? samples)
    {
        _samples = samples ?? [];
        _cursor = 0;
    }

    /// <summary>Finds the samples around a time. Before the first and after the last one, both results are that sample. False without samples.</summary>
    /// <param name="progress">From 0 at one sample to 1 at the other.</param>
    public bool TrySample(double playbackMs, out T from, out T to, out float progress)
    {
        progress = 0;
        from = to = null!;
        if (_samples.Count == 0)
            return false;

        if (playbackMs <= _samples[0].TimeMs || playbackMs >= _samples[^1].TimeMs)
        {
            from = to = playbackMs <= _samples[0].TimeMs ? _samples[0].Sample : _samples[^1].Sample;
            return true;
        }

        if (playbackMs < _samples[_cursor].TimeMs)
            _cursor = 0;
        while (_cursor < _samples.Count - 1 && playbackMs >= _samples[_cursor + 1].TimeMs)
            _cursor++;

        (uint start, from) = _samples[_cursor];
        (uint end, to) = _samples[_cursor + 1];
        progress = start == end ? 0 : (float)((playbackMs - start) / (end - start));
        return true;
    }
}
