namespace Vantrel.Engine;

/// <summary>
/// All plants of one kind. They are kept by squares of the map: a square that is far away, or out of sight, is dealt with as a whole.
/// </summary>
internal sealed class PlantStand : Scenery
{
    private const float SquareSize = 64;

    /// <summary>Of a larger stand, only what is near somebody's eye has a record: tens of thousands would take too long to copy in every frame.</summary>
    private const int MostRecords = 8192;

    /// <summary>In metres, how far ahead of a moving eye records are made.</summary>
    private const float Ahead = 12;

    // Below this share of the picture's height a plant takes the next simpler form. A tree of 15 metres is a card beyond 150.
    private static readonly float[] LeastHeights = [0.22f, 0.085f, 0.004f];

    /// <summary>Until it is so many times that high, it is shown in both forms, and the shader lets one pass into the other.</summary>
    private const float Blend = 1.25f;

    private static readonly ShaderProperty Changes = ShaderProperty.Id("_Changes");

    private readonly InstanceRecord[] _records;
    private readonly Vector4[] _places;

    /// <summary>For each plant of the kind, where its record lies.</summary>
    private readonly int[] _recordOf;
    private readonly List<Square> _squares = [];

    private readonly bool _isWhole;

    /// <summary>Of <see cref="Forms"/>, which thousands of plants ask for in every view.</summary>
    private readonly int _formCount;
    private bool _wasAsked = true;

    /// <param name="kind">What they look like and where they stand.</param>
    /// <param name="origin">From where their places count.</param>
    public PlantStand(PlantKind kind, Material material, Vector3 origin)
    {
        Forms = [.. kind.Levels.Take(LeastHeights.Length).Select((mesh, level) => new SceneryForm(mesh, MaterialOf(kind, level, material)))];
        _formCount = Forms.Count;
        _records = new InstanceRecord[kind.Count];
        _places = new Vector4[kind.Count];
        (Kind, _recordOf) = (kind, new int[kind.Count]);
        _isWhole = kind.Count <= MostRecords;

        float side = _isWhole ? SquareSize : SquareSize / 2;
        IEnumerable<IGrouping<(int, int), int>> squares = Enumerable.Range(0, kind.Count)
            .GroupBy(plant => ((int)MathF.Floor(kind.FootOf(plant).X / side), (int)MathF.Floor(kind.FootOf(plant).Z / side)));
        int next = 0;
        foreach (IGrouping<(int, int), int> square in squares)
        {
            int first = next;
            Bounds box = Bounds.Empty;
            foreach (int plant in square)
            {
                Vector3 foot = origin + kind.FootOf(plant);
                float height = kind.HeightOf(plant);
                Matrix4x4 place = Matrix4x4.CreateScale(height) * Matrix4x4.CreateRotationY(kind.TurnOf(plant) * Turn.ToRadians);
                place.Translation = foot;
                _recordOf[plant] = next;
                _records[next] = new InstanceRecord(place, default);
                _places[next++] = new Vector4(foot.X, foot.Y + height / 2, foot.Z, height);
                box = box.With(kind.Levels[0].Bounds.Moved(place));
            }

            _squares.Add(new Square(box.Center, box.Extents.Length(), first, next - first, _places.AsSpan(first, next - first)));
        }
    }

    public override IReadOnlyList<SceneryForm> Forms { get; }
    public PlantKind Kind { get; }

    public override int Count
    {
        get
        {
            if (_isWhole)
                return _records.Length;

            int count = 0;
            foreach (Square square in _squares)
                count += square.IsWanted ? square.Count : 0;
            return count;
        }
    }

    /// <summary>It keeps its record, shrunk to a point, so that its neighbours are still drawn in one go.</summary>
    public void Hide(int plant) => _records[_recordOf[plant]] = new InstanceRecord(Matrix4x4.CreateScale(0), _records[0].Look);

    protected internal override void Write(Span<InstanceRecord> records, ReadOnlySpan<InstanceLook> looks)
    {
        if (_records[0].Look != looks[0])
        {
            for (int i = 0; i < _records.Length; i++)
                _records[i].Look = looks[0];
        }

        if (_isWhole)
        {
            _records.CopyTo(records);
            return;
        }

        int next = 0;
        foreach (Square square in _squares)
        {
            square.Record = square.IsWanted ? next : -1;
            if (!square.IsWanted)
                continue;

            _records.AsSpan(square.First, square.Count).CopyTo(records[next..]);
            next += square.Count;
            square.IsWanted = !_wasAsked;
        }

        _wasAsked = false;
    }

    protected internal override void Choose(SceneryView view)
    {
        foreach (Square square in _squares)
        {
            float distance = view.DistanceTo(square.Center);
            float nearest = MathF.Max(0, distance - square.Radius);
            if (!_isWhole)
            {
                square.IsWanted |= FormFor(view.HeightInPicture(square.Highest, nearest - Ahead)) < _formCount;
                _wasAsked = true;
            }

            if (square.Record < 0 || !view.Sees(square.Center, square.Radius))
                continue;

            int finest = FormFor(view.HeightInPicture(square.Highest, nearest));
            int coarsest = FormFor(view.HeightInPicture(square.Lowest, distance + square.Radius) / BlendIn(view));
            if (finest == coarsest)
                Show(view, finest, coarsest, square.Record, square.Count, nearest);
            else
                ChooseEach(view, square);
        }
    }

    /// <summary>The shader is told which other forms there are, since all of them share a plant's record.</summary>
    private static Material MaterialOf(PlantKind kind, int level, Material usual)
    {
        bool isLast = level == Math.Min(kind.Levels.Count, LeastHeights.Length) - 1;
        var material = new Material(isLast ? kind.CardMaterial ?? usual : usual);
        material.SetKeyword("_HAS_FINER", level > 0);

        // The only form passes into nothing.
        bool isOnly = kind.Levels.Count == 1;
        material.SetKeyword("_HAS_COARSER", !isLast || isOnly);
        material.Set(Changes, new Vector4(LeastHeights[isOnly ? ^1 : 0], LeastHeights[kind.Levels.Count > 2 ? 1 : 0], LeastHeights[^1], Blend));
        return material;
    }

    /// <summary>Nobody sees a shadow change its form.</summary>
    private static float BlendIn(SceneryView view) => view.Query.ForShadows ? 1 : Blend;

    /// <summary>Neighbours with the same forms are shown together.</summary>
    private void ChooseEach(SceneryView view, Square square)
    {
        int start = square.First;
        (int Finer, int Coarser) current = (0, 0);
        float nearest = float.MaxValue, blend = BlendIn(view);
        int end = square.First + square.Count, offset = square.Record - square.First;
        for (int i = start; i < end; i++)
        {
            float distance = view.DistanceTo(_places[i].AsVector3());
            float height = view.HeightInPicture(_places[i].W, distance);
            (int, int) forms = (FormFor(height), FormFor(height / blend));
            if (forms != current)
            {
                Show(view, current.Finer, current.Coarser, offset + start, i - start, nearest);
                (start, current, nearest) = (i, forms, distance);
            }

            nearest = MathF.Min(nearest, distance);
        }

        Show(view, current.Finer, current.Coarser, offset + start, end - start, nearest);
    }

    private void Show(SceneryView view, int finer, int coarser, int first, int count, float distance)
    {
        for (int form = finer; form <= coarser && form < _formCount && count > 0; form++)
            view.Show(form, first, count, distance);
    }

    /// <summary>Beyond the last form nothing is shown.</summary>
    private int FormFor(float height)
    {
        for (int form = 0; form < _formCount - 1; form++)
        {
            if (height >= LeastHeights[form])
                return form;
        }

        return height >= LeastHeights[^1] ? _formCount - 1 : _formCount;
    }

    private sealed class Square
    {
        public Square(Vector3 center, float radius, int first, int count, ReadOnlySpan<Vector4> places)
        {
            (Center, Radius, First, Count, Record) = (center, radius, first, count, first);
            Lowest = float.MaxValue;
            foreach (Vector4 place in places)
            {
                Lowest = MathF.Min(Lowest, place.W);
                Highest = MathF.Max(Highest, place.W);
            }
        }

        public readonly Vector3 Center;
        public readonly float Radius;
        public readonly int First;
        public readonly int Count;
        public readonly float Lowest;
        public readonly float Highest;

        /// <summary>Where its records begin in this frame; -1 if it has none.</summary>
        public int Record;

        /// <summary>Somebody may see it in the next frame.</summary>
        public bool IsWanted;
    }
}
