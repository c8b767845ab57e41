namespace Vantrel.Engine;

/// <summary>All plants of one kind, grouped by squares of the map. A square that is far away or out of sight is culled as a whole.</summary>
internal sealed class PlantInstances : Scenery
{
    private const float SquareSize = 128;

    /// <summary>
    /// Of a kind with more plants than this, each frame gets only the records that a view has asked for: tens of thousands would take too
    /// long to copy.
    /// </summary>
    private const int MaxRecords = 8192;

    /// <summary>How far ahead of a moving viewer records are made, in metres.</summary>
    private const float Ahead = 12;

    // At an LOD bias of 1, a plant uses the next LOD below these fractions of the image's height, and below the last one none. Without
    // zoom, a tree of 15 m is then an impostor beyond about 150 m.
    private static readonly float[] LodScreenHeights = [0.22f, 0.085f, 0.004f];

    /// <summary>The cross-fade between two LODs begins at this multiple of the limit between them.</summary>
    private const float Blend = 1.25f;

    /// <summary>More than the number of LODs of any kind of plant, so that one number is left for plants that are not shown.</summary>
    private const int MaxLods = 4;

    private static readonly ShaderProperty Changes = ShaderProperty.Id("_Changes");

    private readonly InstanceRecord[] _records;

    /// <summary>Centre and height of each plant.</summary>
    private readonly SizedPoints _places;

    /// <summary>Centre and radius of each square.</summary>
    private readonly SizedPoints _squarePlaces;

    /// <summary>The limits from LodScreenHeights for the LODs of this kind.</summary>
    private readonly float[] _limits;

    /// <summary>For each plant of the kind, the index of its record.</summary>
    private readonly int[] _recordOf;
    private readonly List<Square> _squares = [];

    private readonly bool _isWhole;
    private bool _wasAsked = true;

    /// <param name="kind">LODs and positions of the plants.</param>
    /// <param name="origin">Position in the world that those of the plants are relative to.</param>
    public PlantInstances(PlantKind kind, Material material, Vector3 origin)
    {
        Lods = [.. kind.Levels.Take(LodScreenHeights.Length).Select((mesh, level) => new SceneryLod(mesh, MaterialOf(kind, level, material)))];
        _limits = [.. LodScreenHeights.Take(Lods.Count - 1), LodScreenHeights[^1]];
        _records = new InstanceRecord[kind.Count];
        _places = new SizedPoints(kind.Count);
        (Kind, _recordOf) = (kind, new int[kind.Count]);
        _isWhole = kind.Count <= MaxRecords;

        float side = _isWhole ? SquareSize : SquareSize / 4;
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
                Matrix4x4 matrix = Matrix4x4.CreateScale(height) * Matrix4x4.CreateRotationY(kind.TurnOf(plant) * Turn.ToRadians);
                matrix.Translation = foot;
                _recordOf[plant] = next;
                _records[next] = new InstanceRecord(matrix, default);
                _places.Set(next++, foot + Vector3.UnitY * (height / 2), height);
                box = box.Union(kind.Levels[0].Bounds.Transformed(matrix));
            }

            _squares.Add(new Square(box.Center, box.Extents.Length(), first, next - first, square.Min(kind.HeightOf), square.Max(kind.HeightOf)));
        }

        _squarePlaces = new SizedPoints(_squares.Count);
        for (int i = 0; i < _squares.Count; i++)
            _squarePlaces.Set(i, _squares[i].Center, _squares[i].Radius);
    }

    public override IReadOnlyList<SceneryLod> Lods { get; }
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

    /// <summary>Hides a plant. It keeps its record, scaled to a point, so that its neighbours are still drawn in one call.</summary>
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

    protected internal override void Cull(SceneryView view)
    {
        if (!_isWhole)
            AskForRecords(view);

        for (int several = 0; several < _squares.Count; several += SizedPoints.LaneCount)
        {
            Vector<int> seen = view.Sees(_squarePlaces, several);
            if (seen == Vector<int>.Zero)
                continue;

            for (int i = several; i < Math.Min(_squares.Count, several + SizedPoints.LaneCount); i++)
            {
                if (seen[i - several] != 0 && _squares[i].Record >= 0)
                    Choose(view, _squares[i]);
            }
        }
    }

    private void AskForRecords(SceneryView view)
    {
        _wasAsked = true;
        foreach (Square square in _squares)
        {
            float nearest = MathF.Max(0, view.DistanceTo(square.Center) - square.Radius);
            square.IsWanted |= LodFor(view.HeightInPicture(square.Highest, nearest - Ahead)) < _limits.Length;
        }
    }

    private void Choose(SceneryView view, Square square)
    {
        float distance = view.DistanceTo(square.Center), nearest = MathF.Max(0, distance - square.Radius);
        int finest = LodFor(view.HeightInPicture(square.Highest, nearest));
        int coarsest = LodFor(view.HeightInPicture(square.Lowest, distance + square.Radius) / BlendIn(view));
        if (finest == coarsest)
            Show(view, finest, coarsest, square.Record, square.Count, nearest);
        else
            ChooseEach(view, square, nearest);
    }

    /// <summary>
    /// The material for one LOD of a plant. All LODs share the plant's record, so the shader itself works out the cross-fade between them.
    /// </summary>
    private static Material MaterialOf(PlantKind kind, int level, Material usual)
    {
        bool isLast = level == Math.Min(kind.Levels.Count, LodScreenHeights.Length) - 1;
        var material = new Material(isLast ? kind.CardMaterial ?? usual : usual);
        material.SetKeyword("_HAS_FINER", level > 0);

        // A plant with a single LOD fades out to nothing.
        bool isOnly = kind.Levels.Count == 1;
        material.SetKeyword("_HAS_COARSER", !isLast || isOnly);
        material.Set(Changes, new Vector4(LodScreenHeights[isOnly ? ^1 : 0], LodScreenHeights[kind.Levels.Count > 2 ? 1 : 0], LodScreenHeights[^1], Blend));
        return material;
    }

    /// <summary>Shadows change their LOD without a cross-fade, which nobody sees.</summary>
    private static float BlendIn(SceneryView view) => view.Query.ForShadows ? 1 : Blend;

    /// <summary>Shows consecutive plants with the same LODs together.</summary>
    private void ChooseEach(SceneryView view, Square square, float nearest)
    {
        int start = square.First, end = start + square.Count, offset = square.Record - start;
        int shown = 0;
        for (int several = start; several < end; several += SizedPoints.LaneCount)
        {
            Vector<int> lods = LodsOf(view, several);
            if (Vector.EqualsAll(lods, new Vector<int>(shown)))
                continue;

            for (int i = several; i < Math.Min(end, several + SizedPoints.LaneCount); i++)
            {
                if (lods[i - several] == shown)
                    continue;

                Show(view, shown % MaxLods, shown / MaxLods, offset + start, i - start, nearest);
                (start, shown) = (i, lods[i - several]);
            }
        }

        Show(view, shown % MaxLods, shown / MaxLods, offset + start, end - start, nearest);
    }

    /// <summary>The LODs of several consecutive plants: the finer one, plus <see cref="MaxLods"/> times the coarser one.</summary>
    private Vector<int> LodsOf(SceneryView view, int first)
    {
        Vector<float> heights = view.HeightsInPicture(_places, first), blended = heights / BlendIn(view);
        Vector<int> finer = Vector<int>.Zero, coarser = Vector<int>.Zero;
        foreach (float limit in _limits)
        {
            // A SIMD comparison gives -1 for true.
            finer -= Vector.LessThan(heights, new Vector<float>(limit));
            coarser -= Vector.LessThan(blended, new Vector<float>(limit));
        }

        return finer + coarser * MaxLods;
    }

    private void Show(SceneryView view, int finer, int coarser, int first, int count, float distance)
    {
        for (int form = finer; form <= coarser && form < _limits.Length && count > 0; form++)
            view.Show(form, first, count, distance);
    }

    /// <summary>The LOD for a height; past the last one nothing is shown.</summary>
    private int LodFor(float height)
    {
        int form = 0;
        while (form < _limits.Length && height < _limits[form])
            form++;
        return form;
    }

    private sealed class Square(Vector3 center, float radius, int first, int count, float lowest, float highest)
    {
        public readonly Vector3 Center = center;
        public readonly float Radius = radius;
        public readonly int First = first;
        public readonly int Count = count;

        // Height of the square's smallest and of its tallest plant.
        public readonly float Lowest = lowest;
        public readonly float Highest = highest;

        /// <summary>Index of the square's first record in this frame; -1 if it has none.</summary>
        public int Record = first;

        /// <summary>Whether a view has asked for the records of the square.</summary>
        public bool IsWanted;
    }
}
