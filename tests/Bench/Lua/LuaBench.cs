/*
 * Starts a headless game with the Lua script manager and measures three costs in it: starting all
 * scripts, one call from Lua into C#, and the frame time and allocations that scripted behaviours
 * add. The order matters: the call test uses the Lua host that exists once the environments have
 * run, and the frame test comes last because its objects stay in the scene. Calls are timed within
 * one script run, while frames are measured as the difference between two passes.
 */
using System.Diagnostics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;

namespace Vantrel.Bench.Lua;

/// <summary>A static API class as scripts call it.</summary>
[LuaApi]
public static class BenchAPI
{
    public static float GetValue(string key, float fallback) => key.Length + fallback;
}

/// <summary>Measures what scripts cost: a call into the game, many behaviours, and the start.</summary>
internal sealed class LuaBench : Benchmark
{
    /// <summary>
    /// Vehicles times BehaviorsEach gives the 90 behaviours that Summary names, so change them
    /// together.
    /// </summary>
    private const int Calls = 200_000, Vehicles = 30, BehaviorsEach = 3, FramesToMeasure = 2000;

    /// <summary>
    /// In each update the script reads a property of the game and writes another, so the frame time
    /// includes crossing between Lua and C# in both directions, not just arithmetic in Lua.
    /// </summary>
    private const string Turning = """
        local M = Behavior()
        function M:OnStarted() self.angle = 0 end
        function M:OnUpdated(dt)
          local place = self.transform.Position
          self.angle = self.angle + dt * 90 + place.y
          self.transform.LocalRotation = Quaternion.AngleAxis(self.angle, Vector3(0, 1, 0))
        end
        return M
        """;

    public override string Name => "lua";
    public override string Summary => "a script's call into the game, 90 behaviours, and the start of all scripts";

    public override void Run(Options options)
    {
        var metrics = new BenchMetrics(Name);
        using HeadlessGame game = HeadlessGame.Start(1, static () => Scene.Create("Scripts").Add<LuaScriptableModManager>());
        game.Run(0.1f);

        // The time includes reading the script files from disk, since AddFolders loads them.
        long start = Stopwatch.GetTimestamp();
        AddFolders();
        AssetBundleManager.RunLuaEnvs();
        metrics.Add("start", Stopwatch.GetElapsedTime(start).TotalMilliseconds, "ms");

        MeasureCalls(metrics);
        MeasureFrames(metrics, game);
    }

    /// <summary>Adds the game's own Lua scripts and, when run from a clone of the repository, the scripts in its folder "examples".</summary>
    private static void AddFolders()
    {
        string project = Path.Combine(GamePaths.GameData, ResourceConsts.INDEXED_DIR, "HotFix-Android", "LuaProject");
        // The keys are paths relative to the project with forward slashes, so "ui\menu.lua" on
        // Windows becomes "ui/menu.lua" and scripts have the same names on every platform.
        AssetBundleManager.CreateLuaEnv(Directory.EnumerateFiles(project, "*.lua", SearchOption.AllDirectories)
            .ToDictionary(file => Path.GetRelativePath(project, file).Replace('\\', '/'), File.ReadAllBytes), "main.lua", priority: -1, "BuiltInLua");

        string examples = Path.Combine(GamePaths.GameData, "..", "..", "examples");
        foreach (string entry in Directory.Exists(examples) ? Directory.EnumerateFiles(examples, "*.luaentry", SearchOption.AllDirectories) : [])
            AssetBundleManager.CreateLuaEnv(new DirectoryInfo(Path.GetDirectoryName(entry)!), RecordJson.Read<LuaEntryInfo>(File.ReadAllBytes(entry)).EntryName, priority: 1);
    }

    private static void MeasureCalls(BenchMetrics metrics)
    {
        LuaHost host = AssetBundleManager.LuaEnv;
        host.OpenType(typeof(BenchAPI));
        LuaGlobals globals = host.CreateGlobals();
        string script = $"local sum = 0 for i = 1, {Calls} do sum = sum + BenchAPI.GetValue('speed', i) end return sum";
        // Five unmeasured runs make a million calls, which gives the runtime time to compile the
        // code behind the call before the clock starts.
        for (int warm = 0; warm < 5; warm++)
            host.Run(script, "calls", globals, new LuaOwner("Bench"));

        long start = Stopwatch.GetTimestamp();
        host.Run(script, "calls", globals, new LuaOwner("Bench"));
        // The mean also holds the loop, the addition and whatever Run does around the script,
        // spread over 200,000 calls.
        metrics.Add("call.mean", Stopwatch.GetElapsedTime(start).TotalMicroseconds / Calls, "us");
    }

    private static void MeasureFrames(BenchMetrics metrics, HeadlessGame game)
    {
        (double before, double allocatedBefore) = Measure(game);
        // All behaviours share this one script, while each gets a LuaProperty of its own.
        var script = new LuaBehaviorScript { Name = "turning", script = new FileAsset(System.Text.Encoding.UTF8.GetBytes(Turning)) };
        for (int vehicle = 0; vehicle < Vehicles; vehicle++)
        {
            Transform root = Scene.Create("Vehicle").Transform;
            for (int i = 0; i < BehaviorsEach; i++)
                Scene.Create("Node", root).Add<LuaBehaviorMono>(behavior => behavior.Attach(script, new LuaProperty()));
        }

        (double after, double allocatedAfter) = Measure(game);
        // The first pass is the cost of the game without these behaviours. If it takes 0.5 ms a
        // frame and the second 0.8 ms, the behaviours cost 0.3 ms together, not each.
        metrics.Add("frame.mean", after - before, "ms");
        metrics.Add("frame.alloc", (allocatedAfter - allocatedBefore) / 1024, "KiB");
    }

    private static (double Milliseconds, double Bytes) Measure(HeadlessGame game)
    {
        // An equally long unmeasured pass comes first, so that compiling and first-time work stay
        // out of the figures. Each pass is 40 seconds of game time.
        for (int i = 0; i < FramesToMeasure; i++)
            game.Host.StepFrame(0.02f);
        // The counter covers only the calling thread, so memory that other threads allocate during
        // a frame is not in the result.
        long allocated = GC.GetAllocatedBytesForCurrentThread(), start = Stopwatch.GetTimestamp();
        for (int i = 0; i < FramesToMeasure; i++)
            game.Host.StepFrame(0.02f);
        // The elapsed time is taken before the allocation counter is read again. The cast to
        // double keeps fractions of a byte per frame, which an integer division would cut off.
        return (Stopwatch.GetElapsedTime(start).TotalMilliseconds / FramesToMeasure, (GC.GetAllocatedBytesForCurrentThread() - allocated) / (double)FramesToMeasure);
    }
}
