using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>
/// The points that the game strings a track of links on: one below each road wheel, front to rear, the others from there over
/// the top back to the front.
/// </summary>
public static class TrackNodes
{
    /// <summary>Approximate distance between nodes that no wheel carries, in metres.</summary>
    private const float Spacing = 0.3f;

    /// <summary>Number of links that the game adds to those that fit.</summary>
    private const int ExtraLinks = 3;

    /// <summary>The game scrolls a track by this factor times the distance driven, divided by the track's length.</summary>
    private const float TravelFactor = 10;

    /// <summary>Distance in metres from the wheels that carry the upper run, beyond which its nodes hang free and swing.</summary>
    private const float FreeSpan = 0.25f;

    /// <param name="lift">How much higher the wheels hang than in the model; see <see cref="WheelTemplate"/>.</param>
    public static VehicleTrackData Make(GearFile gear, float lift)
    {
        var belt = new TrackBelt(gear);
        List<Vector2> free = FreeRun(belt);
        int wheels = belt.Axles.Length;
        float ground = gear.LinkHeight;
        Vector2 first = new(belt.Axles[0], ground), last = new(belt.Axles[^1], ground);
        return new VehicleTrackData
        {
            Name = "tracks",
            trackWidthSizeType = ETrackWidthSizeType.Manual,
            manualTrackWidth = gear.TrackWidth,
            TrackDistance = belt.Length / (belt.Links.Count - ExtraLinks),
            suspensionYOffSet = lift,
            wheelBoneYOffset = ground,
            firstWheelBoneZOffset = 0,
            lastWheelBoneZOffset = 0,
            LeftTrackCenter = new Vector3(-gear.TrackX, 0, 0),
            RightTrackCenter = new Vector3(gear.TrackX, 0, 0),
            RelativeBones = [.. belt.Axles.Select(z => new Vector3(0, ground, z)), .. free.Select(place => new Vector3(0, place.Y, place.X))],

            // Nodes beside the first and the last wheel move up and down with them, and so do those that lie on a wheel.
            PairNodes =
            [
                new PairNode { baseNode = wheels, connectNode = wheels + 1 },
                new PairNode { baseNode = 1, connectNode = wheels + free.Count },
                .. gear.Rollers.Length > 0 ? [] : Enumerable.Range(0, wheels).Select(wheel => Above(belt, wheel, free)).OfType<PairNode>()
            ],
            SpringNode = [.. Enumerable.Range(0, free.Count).Where(i => HangsFree(gear, belt, free[i])).Select(i => wheels + 1 + i)],
            leftTrackKnot = Knot(first, free[^1], belt.Axles, free[0], last),
            rightTrackKnot = Knot(first, free[^1], belt.Axles, free[0], last)
        };
    }

    /// <summary>Factor on the distance driven, with which the game moves a track of this length exactly as far.</summary>
    public static float TravelScale(GearFile gear) => new TrackBelt(gear).Length / TravelFactor;

    /// <summary>The part of the belt from behind the last wheel over the top to before the first one.</summary>
    private static List<Vector2> FreeRun(TrackBelt belt)
    {
        // Links run the other way round, seen from the side: rear to front on the ground.
        List<Vector2> way = [.. belt.Links.Select(link => link.Place).Reverse()];
        int start = way.IndexOf(way.Where(point => point.Y < belt.AxleHeight).MinBy(point => Abs(point.X - belt.Axles[^1])));
        var run = new List<Vector2>();
        float passed = 0;
        for (int i = 1; i < way.Count; i++)
        {
            Vector2 point = way[(start + i) % way.Count];
            passed += Vector2.Distance(way[(start + i - 1) % way.Count], point);
            if (point.Y < belt.AxleHeight && Abs(point.X - belt.Axles[0]) < Spacing * 0.6f)
                break;
            if (passed < Spacing)
                continue;

            run.Add(point);
            passed = 0;
        }

        return run;
    }

    /// <summary>Ties the upper run to the wheel that carries it; null if no node lies just above the wheel.</summary>
    private static PairNode? Above(TrackBelt belt, int wheel, List<Vector2> free)
    {
        int node = free.FindIndex(place => place.Y > belt.AxleHeight && Abs(place.X - belt.Axles[wheel]) <= Spacing / 2);
        return node < 0 ? null : new PairNode { baseNode = wheel + 1, connectNode = belt.Axles.Length + 1 + node };
    }

    private static bool HangsFree(GearFile gear, TrackBelt belt, Vector2 place)
    {
        // Without rollers the track lies on the road wheels.
        IEnumerable<float> carriers = gear.Rollers.Length > 0 ? gear.Rollers.Select(roller => roller.X) : belt.Axles;
        return place.Y > (gear.Idler.Y + gear.Sprocket.Y) / 2 && carriers.Append(gear.Idler.X).Append(gear.Sprocket.X).All(x => Abs(x - place.X) > FreeSpan);
    }

    /// <summary>Tangents of the curve at both ends of the run on the ground: a third of the distance to the next node.</summary>
    private static TrackKnot Knot(Vector2 first, Vector2 beforeFirst, float[] axles, Vector2 afterLast, Vector2 last) => new()
    {
        headTangentIn = -Vector2.Distance(first, beforeFirst) / 3,
        headTangentOut = (axles[0] - axles[1]) / 3,
        tailTangentIn = -(axles[^2] - axles[^1]) / 3,
        tailTangentOut = Vector2.Distance(last, afterLast) / 3
    };
}
