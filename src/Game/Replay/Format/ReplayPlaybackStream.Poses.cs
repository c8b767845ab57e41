/*
 * Finds the recorded poses around a playback time while holding only the chunk of that time and
 * its direct neighbours. Each sample call first lets EnsurePoseWindow load and drop chunks, then
 * takes the vehicle's track from GetWindowTrack. A change of window raises _windowGeneration, and
 * a track is rebuilt from the loaded chunks only when its vehicle is next asked for. ClearPoses
 * has to run when the reader changes, since chunk numbers refer to the reader's index.
 */
using Network.Replay;
using Battle = Network.Battle;

namespace Vantrel.Core.Replay;

public sealed partial class ReplayPlaybackStream
{
    private readonly Dictionary<int, PoseChunk> _poseChunks = [];
    private readonly Dictionary<int, WindowTrack<ReplayTankPose>> _tankTracks = [];
    private readonly Dictionary<int, WindowTrack<ReplayFlightPose>> _flightTracks = [];
    /// <summary>
    /// Both ends are inclusive. With -1 for both, the loops over the window visit only key -1,
    /// which no chunk has.
    /// </summary>
    private int _windowFirstChunk = -1;
    private int _windowLastChunk = -1;
    private int _windowGeneration;

    /// <summary>
    /// The two recorded poses of a vehicle around a time; false if there are none nearby. Reads further chunks on
    /// demand, and throws a <see cref="BadDataException"/> if one is damaged.
    /// </summary>
    public bool TrySampleTank(int entityId, double playbackMs, out ReplayTankPose from, out ReplayTankPose to, out float progress)
    {
        EnsurePoseWindow(playbackMs);
        return GetWindowTrack(_tankTracks, entityId, static chunk => chunk.TankPoses).TrySample(playbackMs, out from, out to, out progress);
    }

    /// <inheritdoc cref="TrySampleTank"/>
    public bool TrySampleFlight(int entityId, double playbackMs, out ReplayFlightPose from, out ReplayFlightPose to, out float progress)
    {
        EnsurePoseWindow(playbackMs);
        return GetWindowTrack(_flightTracks, entityId, static chunk => chunk.FlightPoses).TrySample(playbackMs, out from, out to, out progress);
    }

    private void ClearPoses()
    {
        _poseChunks.Clear();
        _tankTracks.Clear();
        _flightTracks.Clear();
        _windowFirstChunk = _windowLastChunk = -1;
        // Can restart at 0 only because the tracks are gone: a kept track might match a later
        // generation and show poses of the previous file.
        _windowGeneration = 0;
    }

    /// <summary>Keeps the chunk of a time and its neighbours.</summary>
    private void EnsurePoseWindow(double playbackMs)
    {
        int chunk = FindChunk((uint)Math.Clamp(playbackMs, 0, uint.MaxValue));
        if (chunk < 0)
            return;

        // Neighbours are needed because the two poses around a time can lie in different chunks.
        // Of 10 chunks, number 0 gives 0 to 1, number 5 gives 4 to 6 and number 9 gives 8 to 9.
        int first = Math.Max(0, chunk - 1), last = Math.Min(_reader!.Index.Chunks.Count - 1, chunk + 1);
        if (first == _windowFirstChunk && last == _windowLastChunk)
            return;

        // Reading comes before the window fields change, so after an exception they still describe
        // the old window. Moving on by one chunk from 4 to 6 reads only chunk 7, then drops chunk
        // 4.
        for (int i = first; i <= last; i++)
        {
            if (!_poseChunks.ContainsKey(i))
                _poseChunks.Add(i, new PoseChunk(_reader.ReadChunk(i)));
        }

        for (int i = _windowFirstChunk; i <= _windowLastChunk; i++)
        {
            if (i < first || i > last)
                _poseChunks.Remove(i);
        }

        (_windowFirstChunk, _windowLastChunk) = (first, last);
        _windowGeneration++;
    }

    /// <summary>
    /// The first chunk that continues beyond this time, or the last one, or -1. Designs of players can
    /// fill several chunks at time 0.
    /// </summary>
    private int FindChunk(uint timeMs)
    {
        if (_reader is null)
            return -1;

        List<ReplayChunkIndexEntry> chunks = _reader.Index.Chunks;
        // Strictly greater: with chunks that end at 0, 0 and 5000, time 0 finds the third one. A
        // time past the end gives the last chunk, and without chunks the result is 0 - 1 = -1.
        int found = chunks.FindIndex(chunk => chunk.EndMs > timeMs);
        return found < 0 ? chunks.Count - 1 : found;
    }

    private ReplayPoseTimeline<T> GetWindowTrack<T>(
        Dictionary<int, WindowTrack<T>> tracks, int entityId, Func<PoseChunk, Dictionary<int, List<(uint, T)>>> selector) where T : class
    {
        if (!tracks.TryGetValue(entityId, out WindowTrack<T>? track))
            tracks.Add(entityId, track = new WindowTrack<T>());
        if (track.Generation == _windowGeneration)
            return track.Timeline;

        track.Generation = _windowGeneration;
        track.Samples.Clear();
        // Ascending chunk numbers keep the samples in the order of time, which the timeline relies
        // on.
        for (int i = _windowFirstChunk; i <= _windowLastChunk; i++)
        {
            if (_poseChunks.TryGetValue(i, out PoseChunk? chunk) && selector(chunk).TryGetValue(entityId, out List<(uint, T)>? poses))
                track.Samples.AddRange(poses);
        }

        // Needed although the list is the same object: it resets the timeline's cursor, which
        // could point past the end of a shorter list.
        track.Timeline.Configure(track.Samples);
        return track.Timeline;
    }

    /// <summary>The poses of one chunk, by vehicle. Invalid poses are left out.</summary>
    private sealed class PoseChunk
    {
        public readonly Dictionary<int, List<(uint TimeMs, ReplayTankPose Pose)>> TankPoses = [];
        public readonly Dictionary<int, List<(uint TimeMs, ReplayFlightPose Pose)>> FlightPoses = [];

        public PoseChunk(List<ReplayEnvelope> envelopes)
        {
            foreach (ReplayEnvelope envelope in envelopes)
            {
                if (envelope.MsgType == (uint)ReplayMsgType.ReplayMsgTypeTankPose)
                    Add(envelope.TimeMs, ReplayFileFormat.DecodeBody<ReplayTankPose>(envelope));
                else if (envelope.MsgType == (uint)ReplayMsgType.ReplayMsgTypeFlightPose)
                    Add(envelope.TimeMs, ReplayFileFormat.DecodeBody<ReplayFlightPose>(envelope));
            }
        }

        /// <summary>
        /// A bad velocity is only set to zero, but a bad position, rotation, aim point or track
        /// value drops the pose. One NaN or infinity makes the sum non-finite, so a single check
        /// covers four values.
        /// </summary>
        private void Add(uint timeMs, ReplayTankPose pose)
        {
            pose.Velocity = FiniteOrZero(pose.Velocity);
            pose.AngularVelocity = FiniteOrZero(pose.AngularVelocity);
            if (Plausible.IsPose(pose.Position, pose.Rotation) && pose.TurretAimPoints.TrueForAll(ReplayConvert.IsFinite) &&
                float.IsFinite(pose.AccelG + pose.SteerG + pose.LeftTrackSpeed + pose.RightTrackSpeed))
                ListOf(TankPoses, pose.EntityId).Add((timeMs, pose));
        }

        private void Add(uint timeMs, ReplayFlightPose pose)
        {
            pose.Velocity = FiniteOrZero(pose.Velocity);
            pose.AngularVelocity = FiniteOrZero(pose.AngularVelocity);
            pose.AimTarget = FiniteOrZero(pose.AimTarget);
            if (Plausible.IsPose(pose.Position, pose.Rotation) && float.IsFinite(pose.Throttle + pose.Pitch + pose.Yaw + pose.Roll))
                ListOf(FlightPoses, pose.EntityId).Add((timeMs, pose));
        }

        private static Battle.Vector3 FiniteOrZero(Battle.Vector3? value) =>
            value is not null && ReplayConvert.IsFinite(value) ? value : new Battle.Vector3();
    }

    private sealed class WindowTrack<T> where T : class
    {
        public readonly List<(uint TimeMs, T Pose)> Samples = [];
        public readonly ReplayPoseTimeline<T> Timeline = new();
        /// <summary>
        /// Differs from _windowGeneration, which counts up from 0, so a new track is filled on
        /// first use.
        /// </summary>
        public int Generation = -1;
    }
}
