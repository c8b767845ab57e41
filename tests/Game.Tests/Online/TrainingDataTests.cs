/*
 * Runs the recorder of training data through one battle against a scripted server and checks what
 * arrives there. Requests below /training-data land in a dictionary under path and query, and its
 * count tells the test when to go on: one upload after the start, three after the player's death
 * and the stop. The test then reads the mesh and unzips the battle data to check both vehicles'
 * sessions.
 */
using System.Collections.Concurrent;
using System.IO.Compression;
using System.Numerics;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Microsoft.AspNetCore.Http;
using Network.Client;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Services;
using Xunit;

namespace Vantrel.Tests;

public sealed class TrainingDataTests
{
    [Fact]
    public void Training_data_of_each_life_is_recorded_with_nearby_vehicles_and_sent_at_its_end()
    {
        var received = new ConcurrentDictionary<string, byte[]>();
        using var server = new ScriptedServer(async request =>
        {
            using var body = new MemoryStream();
            await request.Request.Body.CopyToAsync(body);
            // Other requests get the same answer but are not counted, so they cannot end a wait
            // early.
            if (request.Request.Path.StartsWithSegments("/training-data"))
                received[request.Request.Path + request.Request.QueryString] = body.ToArray();
            await request.Response.WriteAsync("""{"state":true,"content":{"needed":true}}""");
        });
        using IDisposable known = server.ForTheGame();
        PrivacyPromptCtrl.Accept();
        using var field = new TestField();
        var recorder = new TrainingDataPlugin("map", 3, "mode");
        NavMesh.Install(new NavMeshData([Vector3.Zero, Vector3.UnitZ, Vector3.UnitX], [0, 1, 2], [0]));
        recorder.Start();
        field.Game.RunUntil(() => received.Count == 1, 600);
        VehicleInitSystem other = field.Spawn("t55");
        VehicleInitSystem own = field.Spawn("t34_85", isPlayer: true);
        // Nine steps of 0.3 seconds make 2.7 seconds of life, for which five frames per vehicle
        // are expected below.
        for (int tick = 0; tick < 9; tick++)
            recorder.Update(0.3f);

        own.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        recorder.Stop();
        field.Game.RunUntil(() => received.Count == 3, 600);
        TrainingNavMeshData ground = Wire.Read<TrainingNavMeshData>(received["/training-data/navmesh?mapGuid=map&mapVersion=3"]);
        // Vertex 1 of the only triangle is UnitZ, so its Z is 1; the largest X, 1, comes from
        // UnitX.
        Assert.Equal((1f, 1f), (Assert.Single(ground.Triangles).V1!.Z, ground.BoundsMax!.X));
        byte[] packed = received.Single(static upload => upload.Key.Contains("training-data/battle?mapGuid=map&mapVersion=3&gameMode=mode&duration=", StringComparison.Ordinal)).Value;
        using var gzip = new GZipStream(new MemoryStream(packed), CompressionMode.Decompress);
        using var unpacked = new MemoryStream();
        gzip.CopyTo(unpacked);
        TrainingBattleData data = Wire.Read<TrainingBattleData>(unpacked.ToArray());
        Assert.Equal(["t55", "t34_85"], data.Sessions.Select(static session => session.Entry!.Guid));
        Assert.Equal([true, false], data.Sessions.Select(static session => session.Entry!.Bot));
        Assert.All(data.Sessions, static session => Assert.Equal(5, session.Frames.Count));
    }
}
