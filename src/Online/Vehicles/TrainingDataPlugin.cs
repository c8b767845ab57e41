/*
 * Samples position, rotation, speed and driving input of the living vehicles every half second and
 * uploads them as one compressed recording. The player's spawn opens a recording with a session
 * for each vehicle in _aliveVehicles, and later spawns join it. Update adds frames, and the
 * player's destruction or OnStop closes the recording through FinishRecording. Separately, OnStart
 * asks whether the server needs the map's navmesh, and OnStop sends it if the answer was yes.
 */
using System.IO.Compression;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Client;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Records the motion of all ground vehicles and ships while the player drives one, and uploads the recording when that vehicle is lost or
/// the mode ends, so that bots can learn to drive. No mode adds this plugin by default.
/// </summary>
public sealed class TrainingDataPlugin(string mapGuid, uint mapVersion, string gameMode) : GameModePlugin
{
    private const float SampleInterval = 0.5f;

    /// <summary>
    /// Maintained even while nothing is recorded, because a recording that starts with the player's
    /// spawn must include the vehicles that are already there.
    /// </summary>
    private readonly List<VehicleInitSystem> _aliveVehicles = [];
    private readonly Dictionary<VehicleInitSystem, TrainingVehicleSession> _currentSessions = [];

    /// <summary>Null while nothing is recorded.</summary>
    private TrainingBattleData? _currentData;
    private float _sampleTimer, _startTime;
    /// <summary>
    /// Stays false until the server's answer arrives, and also if the account manager is not valid
    /// when the question is due.
    /// </summary>
    private bool _navmeshNeeded;

    /// <summary>
    /// Counts from OnStart, not from the start of a recording. Frame times and the recording's
    /// duration share this origin.
    /// </summary>
    private float Time => GameTime.Now - _startTime;

    public override void Update(float deltaTime)
    {
        if (_currentData is null)
            return;

        _sampleTimer += deltaTime;
        if (_sampleTimer < SampleInterval)
            return;

        // Subtracting instead of resetting keeps the remainder, so the average rate holds: at 0.55
        // s, 0.05 s carries over. One call takes at most one sample; after a frame of 1.2 s, 0.7 s
        // remains and the next call samples again.
        _sampleTimer -= SampleInterval;
        foreach ((VehicleInitSystem vehicle, TrainingVehicleSession session) in _currentSessions)
        {
            // A dead vehicle gets no more frames, but its session and earlier frames stay in the
            // recording.
            if (vehicle.IsAlive && vehicle.GetRigidbody() is { } body)
                session.Frames.Add(FrameOf(vehicle.vehicleComponents.vehicleController, body));
        }
    }

    protected override void OnStart()
    {
        _startTime = GameTime.Now;
        Listen(GameEventManager.OnNewVehicleSpawned, OnSpawned);
        Listen(GameEventManager.OnNewVehicleDestroyed, OnDestroyed);
        AskForNavmesh().Forget("Asking whether the server wants the map's ground");
    }

    protected override void OnStop()
    {
        FinishRecording();
        _aliveVehicles.Clear();
        // The flag is read before it is reset below. UploadNavmesh runs synchronously up to its
        // first await, so the triangulation is fetched before OnStop returns.
        if (_navmeshNeeded)
            UploadNavmesh().Forget("Sending the map's ground");
        _navmeshNeeded = false;
    }

    private void OnSpawned(BaseInitSystem unit)
    {
        if (unit is not VehicleInitSystem vehicle)
            return;

        // Added before the check for the player, so that the loop over _aliveVehicles also creates
        // the player's own session.
        _aliveVehicles.Add(vehicle);
        if (vehicle.IsLocalPlayer())
        {
            _currentData = new TrainingBattleData { MapGuid = mapGuid, MapVersion = mapVersion, GameMode = gameMode };
            _currentSessions.Clear();
            _sampleTimer = 0;
            _aliveVehicles.ForEach(AddSession);
        }
        else if (_currentData is not null)
        {
            AddSession(vehicle);
        }
    }

    private void OnDestroyed(BaseInitSystem unit)
    {
        if (unit is not VehicleInitSystem vehicle)
            return;

        // Only the list forgets the vehicle. Its session stays in _currentSessions, so its frames
        // are still uploaded.
        _aliveVehicles.Remove(vehicle);
        if (vehicle.IsLocalPlayer())
            FinishRecording();
    }

    private void AddSession(VehicleInitSystem vehicle)
    {
        VehicleType type = vehicle.CurPlayerStateParam.botVehicleType;
        // TryAdd keeps an existing session, with its frames, if the vehicle is already recorded.
        _currentSessions.TryAdd(vehicle, new TrainingVehicleSession
        {
            Entry = new TrainingVehicleEntry
            {
                Id = (uint)vehicle.GetIndex(),
                Guid = vehicle.VehicleInfo?.GetLoadGUID() ?? "",
                Type = (uint)type,
                Team = vehicle.OwnerTeam.ToBattle(),
                Bot = !vehicle.IsLocalPlayer(),
                Radius = PathProfile.FromVehicleType(type).vehicleRadius
            }
        });
    }

    private TrainingVehicleFrame FrameOf(IVehicleController? drive, RigidBody body)
    {
        var frame = new TrainingVehicleFrame { Time = Time, Position = body.Position.ToBattle(), Rotation = body.Rotation.ToBattle() };
        // Without a controller or input, Accel and Steer keep their default values; the frame
        // still records the motion.
        if (drive?.vehicleInput is { } input)
        {
            frame.Accel = input.accelG;
            frame.Steer = input.steerG + input.extraSteerG;
        }

        frame.Speed = drive?.vehicleOutput?.currentSpeed ?? 0;
        return frame;
    }

    private void FinishRecording()
    {
        if (_currentData is not { } data)
            return;

        data.Duration = Time;
        data.Sessions.AddRange(_currentSessions.Values);
        // Clearing the field makes a second call return at once, for example OnStop after the
        // player's vehicle was destroyed. It also keeps Update from adding frames while the data
        // is being packed.
        _currentData = null;
        _currentSessions.Clear();
        if (AccountManager.IsValid)
            Upload(data).Forget("Sending how vehicles were driven");
    }

    private async Task Upload(TrainingBattleData data)
    {
        byte[] packed = await Work.Run(() => Pack(data));
        await AccountManager.Instance.UploadBattleTrainingData(mapGuid, mapVersion, gameMode, data.Duration, packed);
    }

    private static byte[] Pack(TrainingBattleData data)
    {
        using var packed = new MemoryStream();
        // The gzip stream must be disposed before the bytes are taken, since it writes its last
        // block and trailer only then. ToArray still works on the memory stream that this closes.
        using (var gzip = new GZipStream(packed, CompressionLevel.Fastest))
            gzip.Write(Wire.Write(data));
        return packed.ToArray();
    }

    private async Task AskForNavmesh()
    {
        if (AccountManager.IsValid)
            _navmeshNeeded = await AccountManager.Instance.CheckNavmeshNeeded(mapGuid, mapVersion);
    }

    private async Task UploadNavmesh()
    {
        NavMeshData ground = NavMesh.Triangulation;
        // A map without triangles is not sent. GroundOf depends on this check, because Aggregate
        // without a seed throws on an empty sequence.
        if (AccountManager.IsValid && ground.Indices.Length > 0)
            await AccountManager.Instance.UploadNavmesh(mapGuid, mapVersion, await Work.Run(() => Wire.Write(GroundOf(ground))));
    }

    private static TrainingNavMeshData GroundOf(NavMeshData ground)
    {
        // The bounds are taken per axis: corners (1, 0, 5) and (3, -2, 4) give the minimum (1, -2,
        // 4) and the maximum (3, 0, 5).
        var data = new TrainingNavMeshData
        {
            BoundsMin = ground.Vertices.Aggregate(Vector3.Min).ToBattle(),
            BoundsMax = ground.Vertices.Aggregate(Vector3.Max).ToBattle()
        };
        for (int i = 0; i < ground.TriangleCount; i++)
        {
            // Each triangle takes three consecutive entries of Indices and one of Areas: triangle
            // 2 uses indices 6, 7 and 8 and area 2.
            data.Triangles.Add(new TrainingNavMeshTriangle
            {
                V0 = CornerOf(ground, 3 * i),
                V1 = CornerOf(ground, 3 * i + 1),
                V2 = CornerOf(ground, 3 * i + 2),
                Area = ground.Areas[i]
            });
        }

        return data;
    }

    /// <summary>
    /// Indices holds positions in Vertices, hence the double lookup. A vertex shared by several
    /// triangles is written out for each of them.
    /// </summary>
    private static Network.Battle.Vector3 CornerOf(NavMeshData ground, int index) => ground.Vertices[ground.Indices[index]].ToBattle();
}
