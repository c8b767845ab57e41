namespace Vantrel.Core;

/// <summary>The track of a torpedo or a wading vehicle, as a ribbon mesh that is stamped onto the sea.</summary>
public sealed class WaterWakeTrail
{
    private const int MaxSamples = 320;

    // Sample spacing in metres, straight ahead and in a bend, and the angle of a bend.
    private const float MinVertexDistance = 4, TurnVertexDistance = 1, TurnAngle = 6;

    /// <summary>Fraction of its length at which the ribbon begins to fade.</summary>
    private const float AlphaHold = 0.557f;

    /// <summary>Points of the trail, the oldest first. The last one moves with the body.</summary>
    private readonly List<Sample> _samples = [];
    private DynamicMesh? _mesh;
    private Vector2 _min, _max;

    /// <summary>The ribbon; null before the first successful <see cref="Build"/> and after <see cref="Release"/>.</summary>
    public Mesh? Mesh => _mesh;

    public static float GradientAlpha(float fraction) => fraction < AlphaHold ? 1 : 1 - (fraction - AlphaHold) / (1 - AlphaHold);

    /// <summary>Extends the trail to the body's position. Must be called every frame.</summary>
    /// <param name="seconds">Maximum age. Samples more than <paramref name="maxLength"/> behind are removed as well.</param>
    public void Push(Vector3 position, float time, float weight, float seconds, float maxLength)
    {
        var point = new Vector2(position.X, position.Z);
        if (_samples.Count > 1 && !StartsNewPiece(point))
        {
            _samples.RemoveAt(_samples.Count - 1);
            Append();
        }
        else if (_samples.Count != 1 || Vector2.Distance(_samples[0].Place, point) >= MinVertexDistance)
        {
            Append();
        }

        Age(time, seconds, maxLength);

        void Append() => _samples.Add(new Sample(point, time, _samples.Count == 0 ? 0 : _samples[^1].Arc + Vector2.Distance(_samples[^1].Place, point), weight));
    }

    /// <summary>
    /// Removes old samples. Call it instead of <see cref="Push"/> once the body is gone. Returns false when the trail has ended.
    /// </summary>
    public bool Age(float time, float seconds, float maxLength)
    {
        while (_samples.Count > MaxSamples || _samples.Count > 0 && (time - _samples[0].Time > seconds || _samples[^1].Arc - _samples[0].Arc > maxLength))
            _samples.RemoveAt(0);

        (_min, _max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        foreach (Sample sample in _samples)
            (_min, _max) = (Vector2.Min(_min, sample.Place), Vector2.Max(_max, sample.Place));
        return _samples.Count > 1;
    }

    /// <summary>Whether any part of the trail may lie in a square window.</summary>
    public bool Overlaps(Vector2 corner, float size, float margin) => _samples.Count > 1 &&
        corner.X < _max.X + margin && _min.X - margin < corner.X + size && corner.Y < _max.Y + margin && _min.Y - margin < corner.Y + size;

    /// <summary>Builds the ribbon at this height. Returns false, without changing the mesh, while the trail is too short.</summary>
    /// <param name="tile">Metres after which its texture repeats.</param>
    public bool Build(float y, float startWidth, float endWidth, float tile, float foam)
    {
        float length = _samples.Count < 2 ? 0 : _samples[^1].Arc - _samples[0].Arc;
        if (length < MinVertexDistance)
            return false;

        DynamicMesh mesh = _mesh ??= MakeMesh();
        for (int i = 0; i < _samples.Count; i++)
        {
            Sample sample = _samples[i];
            float behind = _samples[^1].Arc - sample.Arc, fraction = Math.Clamp(behind / length, 0, 1);
            Vector2 half = Side(i) * (float.Lerp(startWidth, endWidth, MathF.Sqrt(fraction)) / 2);
            for (int edge = 0; edge < 2; edge++)
            {
                Vector2 position = sample.Place + half * (2 * edge - 1);
                mesh.Positions[2 * i + edge] = new Vector3(position.X, y, position.Y);
                mesh.Uv[2 * i + edge] = new Vector2(behind / tile, edge);
                mesh.Colors[2 * i + edge] = new Color(sample.Weight, sample.Weight * foam, 0, GradientAlpha(fraction));
            }
        }

        mesh.VerticesChanged(0, 2 * _samples.Count);
        mesh.IndexCount = 6 * (_samples.Count - 1);
        mesh.SetBounds(Bounds.Of(mesh.Positions.AsSpan(0, 2 * _samples.Count)));
        return true;
    }

    /// <summary>Clears the trail and frees the mesh. Owners must call it before they return to their pool.</summary>
    public void Release(WaterInteractionComponent? interaction)
    {
        if (_mesh is not null)
            interaction?.DropStamps(_mesh);
        _mesh?.Dispose();
        _mesh = null;
        _min = _max = Vector2.Zero;
        _samples.Clear();
    }

    private static DynamicMesh MakeMesh()
    {
        var mesh = new DynamicMesh(2 * MaxSamples, 6 * (MaxSamples - 1)) { Name = nameof(WaterWakeTrail) };
        ReadOnlySpan<int> piece = [0, 1, 2, 1, 3, 2];
        for (int i = 0; i < mesh.Indices.Length; i++)
            mesh.Indices[i] = i / 6 * 2 + piece[i % 6];
        mesh.IndicesChanged(0, mesh.Indices.Length);
        return mesh;
    }

    private bool StartsNewPiece(Vector2 position)
    {
        Vector2 offset = position - _samples[^2].Place;
        return offset.Length() >= MinVertexDistance || offset.Length() >= TurnVertexDistance && _samples.Count > 2 &&
            Turn.Between(new Vector3(_samples[^2].Place - _samples[^3].Place, 0), new Vector3(offset, 0)) > TurnAngle;
    }

    private Vector2 Side(int i)
    {
        Vector2 offset = _samples[Math.Min(i + 1, _samples.Count - 1)].Place - _samples[Math.Max(i - 1, 0)].Place;
        return offset.Length() < 1e-5f ? Vector2.Zero : new Vector2(-offset.Y, offset.X) / offset.Length();
    }

    /// <param name="Arc">Metres along the trail, growing towards the body.</param>
    private readonly record struct Sample(Vector2 Place, float Time, float Arc, float Weight);
}
