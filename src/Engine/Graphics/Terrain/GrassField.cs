namespace Vantrel.Engine;

/// <summary>
/// Grass around the viewer. Its squares lie on a fixed grid of the map, and each view fills in those near it. So several cameras can see
/// grass, at the same cost on any map.
/// </summary>
internal sealed class GrassField : Scenery
{
    /// <summary>Side of a square in metres. The shader must use the same size.</summary>
    private const float SquareSize = 2;
    private const int Reach = 24;
    private const int Across = 2 * Reach + 1;

    // A view with a lower magnification than this shows grass less far away.
    private const float FullMagnification = 0.6f;
    private const float NearShare = 0.3f;

    private readonly HeightField _field;
    private readonly Transform _place;

    public GrassField(HeightField field, Transform place, Material material)
    {
        _field = field;
        _place = place;
        Lods = [new SceneryLod(GrassTuft.ForLevel(0), material), new SceneryLod(GrassTuft.ForLevel(1), material)];
    }

    /// <summary>Greatest distance at which blades of grass are drawn, in metres.</summary>
    public float Distance { get; set; }

    public override IReadOnlyList<SceneryLod> Lods { get; }
    public override int Count => Across * Across;

    protected internal override void Write(Span<InstanceRecord> records, ReadOnlySpan<InstanceLook> looks)
    {
        Matrix4x4 matrix = Matrix4x4.CreateTranslation(_place.Position);
        for (int i = 0; i < records.Length; i++)
        {
            // Squares are counted from a corner of the area around the viewer, so that no number is negative.
            records[i] = new InstanceRecord(matrix, looks[0] with { Custom = (uint)(i % Across | i / Across << 16) });
        }
    }

    protected internal override void Cull(SceneryView view)
    {
        float distance = MathF.Min(Distance, Reach * SquareSize) * MathF.Min(1, view.Query.Magnification / FullMagnification);
        Vector3 eye = view.Query.Eye - _place.Position;
        if (view.Query.IsOrthographic || eye.Y - _field.HeightAt(eye.X, eye.Z) > distance)
            return;

        float cornerX = (MathF.Floor(eye.X / SquareSize) - Reach + 0.5f) * SquareSize;
        float cornerZ = (MathF.Floor(eye.Z / SquareSize) - Reach + 0.5f) * SquareSize;
        for (int z = 0; z < Across; z++)
        {
            int start = 0;
            int current = -1;
            for (int x = 0; x <= Across; x++)
            {
                int form = x < Across ? FormAt(view, eye, new Vector2(cornerX + x * SquareSize, cornerZ + z * SquareSize), distance) : -1;
                if (form == current)
                    continue;

                if (current >= 0)
                    view.Show(current, z * Across + start, x - start, 0);
                (start, current) = (x, form);
            }
        }
    }

    /// <summary>LOD of a square of grass, or -1 if it is not visible.</summary>
    private int FormAt(SceneryView view, Vector3 eye, Vector2 middle, float distance)
    {
        float away = Vector2.Distance(middle, new Vector2(eye.X, eye.Z));
        if (away > distance + SquareSize)
            return -1;

        var center = new Vector3(middle.X, _field.HeightAt(middle.X, middle.Y), middle.Y);
        return view.Sees(_place.Position + center, SquareSize) ? away < distance * NearShare ? 0 : 1 : -1;
    }
}
