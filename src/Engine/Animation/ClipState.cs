namespace Vantrel.Engine;

/// <summary>Playback state of one clip in a player.</summary>
public sealed class ClipState
{
    internal ClipState(AnimationClip clip)
    {
        Clip = clip;
        Loops = clip.Loops;
    }

    public AnimationClip Clip { get; }

    /// <summary>Playback position in seconds, from 0 to the length of the clip.</summary>
    public float Time { get; set => field = Math.Clamp(value, 0, Clip.Length); }

    /// <summary>Playback speed: 1 is as recorded; below 0 the clip runs backwards.</summary>
    public float Speed { get; set; } = 1;

    public bool Loops { get; set; }

    internal ClipBinding? Binding { get; set; }

    /// <summary>Whether the clip is at its end, in the direction in which it runs.</summary>
    internal bool IsAtEnd => Speed < 0 ? Time <= 0 : Time >= Clip.Length;

    /// <summary>Advances the time and collects the events that it passes. Returns false if the clip has ended.</summary>
    internal bool Advance(float dt, List<ClipEvent> events)
    {
        float elapsed = dt * Speed;
        if (!Loops || Clip.Length <= 0)
        {
            float from = Time;
            Time = from + elapsed;
            CollectEvents(from, Time, IsAtEnd, events);
            return !IsAtEnd;
        }

        // Limit a slow frame to one round of the loop, or it would repeat events.
        elapsed = Math.Clamp(elapsed, -Clip.Length, Clip.Length);
        float to = Time + elapsed;
        if (to >= 0 && to < Clip.Length)
        {
            CollectEvents(Time, to, false, events);
        }
        else
        {
            float end = elapsed < 0 ? 0 : Clip.Length, begin = Clip.Length - end;
            CollectEvents(Time, end, true, events);
            to += begin - end;
            CollectEvents(begin, to, false, events);
        }

        Time = to;
        return true;
    }

    /// <summary>
    /// Collects the events between two times. An event at the first time is included, one at the last time only with "withLast", so that no
    /// event is raised twice.
    /// </summary>
    private void CollectEvents(float from, float to, bool withLast, List<ClipEvent> events)
    {
        if (from <= to)
        {
            foreach (ClipEvent moment in Clip.Events)
            {
                if (moment.Time >= from && (moment.Time < to || withLast && moment.Time == to))
                    events.Add(moment);
            }
        }
        else
        {
            for (int i = Clip.Events.Length - 1; i >= 0; i--)
            {
                ClipEvent moment = Clip.Events[i];
                if (moment.Time <= from && (moment.Time > to || withLast && moment.Time == to))
                    events.Add(moment);
            }
        }
    }
}
