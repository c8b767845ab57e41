namespace Vantrel.ContentBuilder;

// Roads, tracks, paving and fields.
public sealed partial class ExampleMap
{
    /// <summary>Distance between pieces in metres. A little less than their length, or gaps would open on the outside of bends.</summary>
    private const float PieceLength = 11.4f;

    private int _laid;

    private void AddWays()
    {
        // A crossing takes the place of a piece on both roads, so each road is laid from the crossing in both directions.
        for (int i = 0; i < _land.Roads.Length; i++)
        {
            Spline road = _land.Roads[i];
            Vector2? crossing = null;
            foreach (Spline other in _land.Roads.Where(other => other != road))
            {
                int at = Enumerable.Range(1, road.Points.Length - 2).MinBy(point => other.Distance(road.Points[point]));
                if (other.Distance(road.Points[at]) < 2 && _file.Outside(road.Points[at]) < 0)
                    crossing = road.Points[at];
            }

            if (crossing is { } middle && i == 0)
            {
                road.Distance(middle, out float at);
                Lay("Crossroads", middle - road.Direction(at) * PieceLength / 2, middle + road.Direction(at) * PieceLength / 2);
            }

            LayAlong("Road", road, crossing);
        }

        foreach (Spline track in _land.Tracks)
        {
            LayAlong("Track", track, null);
            AddFences(track);
        }

        foreach (LevelFile square in _file.Levels.Where(static level => level.Paving != Paving.None))
        {
            foreach (Vector2 position in new ExampleField("Paving", square, Vector2.Zero).Pieces())
                _draft.Add("Town", "Paving", new Vector3(position.X, square.Height, position.Y));
        }
    }

    /// <summary>Adds fences on one side of a track, with gaps.</summary>
    private void AddFences(Spline way)
    {
        const float aside = 5.5f, steepest = 0.2f;
        foreach ((Vector2 middle, Vector2 ahead) in way.Every(Blueprints.Fence.Size.X))
        {
            Vector2 position = middle + Compass.Right(ahead) * aside;
            if (Noise.Flat(position, 45, 1) > 0.42f && _ground.Land.SlopeAt(position, 2) < steepest && _plan.Structures.TrueForAll(structure => structure.Distance(position) > 3))
                _draft.Add("Roads", "Fence", _ground.OnGround(position), new Vector3(0, Compass.Facing(ahead) + 90, 0));
        }
    }

    private void LayAlong(string piece, Spline way, Vector2? crossing)
    {
        Vector2[] line = [.. way.Every(0.5f).Select(static at => at.Place).Where(position => _file.Outside(position) < 0)];
        int from = crossing is { } middle ? Enumerable.Range(0, line.Length).MinBy(i => Vector2.Distance(line[i], middle)) : 0;
        foreach (IEnumerable<Vector2> side in new[] { line.Skip(from), line.Take(from + 1).Reverse() })
        {
            Vector2 start = line[from];
            bool isFirst = crossing is not null;
            foreach (Vector2 position in side)
            {
                if (Vector2.Distance(start, position) < (isFirst ? PieceLength / 2 : PieceLength))
                    continue;

                if (!isFirst)
                    Lay(piece, start, position);
                (start, isFirst) = (position, false);
            }
        }
    }

    /// <summary>Lays a piece as steeply as the ground below it. Lays none on paving or close to the water.</summary>
    private void Lay(string piece, Vector2 from, Vector2 to)
    {
        if (_file.Levels.Any(level => level.Paving != Paving.None && level.Distance((from + to) / 2) < 2) || _ground.OnGround(to).Y < Land.WaterLevel + 1)
            return;

        Vector3 start = _ground.OnGround(from), end = _ground.OnGround(to);

        // Heights alternate, so that one of two successive pieces is on top.
        float layer = ++_laid % 2 * 0.012f;
        _draft.Add("Roads", piece, (start + end) / 2 + new Vector3(0, layer, 0),
            new Vector3(-Asin((end.Y - start.Y) / Vector3.Distance(start, end)) / Matrices.Degree, Compass.Facing(to - from), 0));
    }

    private void AddFields()
    {
        const float hedge = 6.5f, aside = 3.5f;
        foreach (ExampleField field in _fields)
        {
            // The pieces are tilted like the ground: first sideways, then lengthways.
            Vector2 ahead = Compass.Way(field.Area.Facing), right = Compass.Right(ahead);
            float pitch = -Atan(Vector2.Dot(field.Rise, ahead)) / Matrices.Degree, roll = Atan(Vector2.Dot(field.Rise, right)) / Matrices.Degree;
            foreach (Vector2 position in field.Pieces())
                _draft.Add("Fields", field.Crop, new Vector3(position.X, field.HeightAt(position), position.Y), new Vector3(pitch, field.Area.Facing, roll));

            if (field.Crop == "Stubble" && _random.Chance(0.7f))
            {
                Vector2 stack = field.Area.At + right * (_random.Range(-0.3f, 0.3f) * field.Area.Size.X) + ahead * (_random.Range(-0.3f, 0.3f) * field.Area.Size.Y);
                if (_plan.GroundPoints.All(point => Vector2.Distance(point.Place, stack) > 12))
                    _draft.Add("Fields", "Haystack", _ground.OnGround(stack), new Vector3(0, _random.Range(0, 360f), 0), new Vector3(_random.Range(0.8f, 1.1f)));
            }

            if (!_random.Chance(0.8f))
                continue;

            float side = _random.Chance(0.5f) ? 1 : -1;
            for (float along = (hedge - field.Area.Size.Y) / 2; along < field.Area.Size.Y / 2; along += hedge)
            {
                Vector2 position = field.Area.At + right * (side * (field.Area.Size.X / 2 + aside)) + ahead * along;
                if (IsFreeForHedge(position))
                    _draft.Add("Hedges", "Hedge", _ground.OnGround(position), new Vector3(0, field.Area.Facing + 90, 0));
            }
        }
    }

    private bool IsFreeForHedge(Vector2 position) => _land.RoadDistance(position) > 8 && _fields.TrueForAll(field => field.Area.Distance(position) > 1)
        && _plan.Structures.TrueForAll(structure => structure.Distance(position) > 4) && _plan.GroundPoints.All(point => Vector2.Distance(point.Place, position) > 8);
}
