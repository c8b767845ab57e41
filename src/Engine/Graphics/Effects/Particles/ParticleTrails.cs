namespace Vantrel.Engine;

/// <summary>The ribbons that the particles of one system draw behind them.</summary>
internal sealed class ParticleTrails
{
    private const int Length = 12;

    private readonly Stack<int> _free = new();
    private readonly RibbonPoint[] _ribbon = new RibbonPoint[Length];
    private ParticleTrail _look = null!;
    private int _used;

    // A fixed number of positions for each ribbon, the newest first. The first one is that of the particle.
    private Station[] _stations = [];
    private int[] _counts = [];

    private record struct Station(Vector3 Place, float Age);

    public InstanceRecord[] Records { get; private set; } = [];
    public int RecordCount { get; private set; }

    /// <summary>Returns the index of a new ribbon.</summary>
    public int Take()
    {
        if (!_free.TryPop(out int trail))
            trail = ++_used;
        if (trail >= _counts.Length)
        {
            Array.Resize(ref _counts, Math.Max(8, trail * 2));
            Array.Resize(ref _stations, _counts.Length * Length);
            Records = new InstanceRecord[_counts.Length * Length];
        }

        _counts[trail] = 0;
        return trail;
    }

    public void Return(int trail)
    {
        if (trail > 0)
            _free.Push(trail);
    }

    public void Clear()
    {
        _free.Clear();
        _used = 0;
        RecordCount = 0;
    }

    /// <summary>Begins a new frame, in which all ribbons are written anew.</summary>
    public void Begin(ParticleTrail look)
    {
        _look = look;
        RecordCount = 0;
    }

    /// <summary>Moves the start of a ribbon to its particle, and writes its records.</summary>
    public void Follow(int trail, Vector3 position, float age, float size, Vector4 tint)
    {
        Span<Station> stations = _stations.AsSpan(trail * Length, Length);
        ref int count = ref _counts[trail];
        bool isNext = count < 2 || age - stations[1].Age > _look.Seconds / (Length - 2);
        if (isNext)
        {
            stations[..^1].CopyTo(stations[1..]);
            count = Math.Min(count + 1, Length);
        }

        stations[0] = new Station(position, age);
        while (count > 2 && age - stations[count - 2].Age > _look.Seconds)
            count--;
        if (count < 2)
            return;

        for (int i = 0; i < count; i++)
        {
            float along = Math.Clamp((age - stations[i].Age) / _look.Seconds, 0, 1);
            _ribbon[i] = new RibbonPoint
            {
                Place = stations[i].Place,
                Along = along,
                Width = size * _look.Width.At(along, 0),
                Tint = tint * _look.Tint.At(along, 0)
            };
        }

        RibbonPoint.Write(_ribbon.AsSpan(0, count), Records.AsSpan(RecordCount), default);
        RecordCount += count;
    }
}
