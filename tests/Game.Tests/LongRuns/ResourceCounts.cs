using System.Buffers;
using System.Collections;
using System.Reflection;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;

namespace Vantrel.Tests.LongRuns;

/// <summary>The resources that a game holds at one moment. A count that keeps growing over many visits to the garage reveals a leak.</summary>
internal sealed record ResourceCounts(OrderedDictionary<string, int> Figures)
{
    public const string Heap = "heap-megabytes", Process = "process-megabytes";

    /// <summary>Vehicles of past battles that are still referenced. Pooled objects keep a few of them.</summary>
    private const string OldVehicles = "old-vehicles";

    /// <summary>Normal variation of some counts between visits. For example, the screen of a mode stays loaded.</summary>
    private static readonly Dictionary<string, int> Noise = new() { ["bundles"] = 1, ["handles"] = 1, [OldVehicles] = 2, [Heap] = 2, [Process] = 25 };

    public static ResourceCounts Take(HeadlessGame game, IEnumerable<WeakReference> pastVehicles)
    {
        // Excludes the vehicle on show: every tank has other parts, and the player may have returned in any of them.
        SceneObject shown = GarageManager.Instance.GetVehicle()!.Object;
        List<MeshRenderer> renderers = Scene.Collect<MeshRenderer>(inactive: true);
        renderers.RemoveAll(renderer => renderer.Transform.Root == shown.Transform.Root);
        EmptyPool<byte>();
        EmptyPool<float>();
        long bytes = GC.GetTotalMemory(forceFullCollection: true);
        return new ResourceCounts(new OrderedDictionary<string, int>
        {
            ["objects"] = game.Host.Roots.Sum(root => Size(root.Transform)) - Size(shown.Transform),
            ["meshes"] = renderers.Select(static renderer => renderer.Mesh).Distinct().Count(),
            ["materials"] = renderers.SelectMany(static renderer => renderer.Materials).Distinct().Count(),
            ["entities"] = GameWorldRunner.World!.Entities.Count,
            ["listeners"] = VtrEventManager.ListenerCount,
            ["back-listeners"] = ExitEvent.Instance.Count,
            ["units"] = Identity.GlobalTeamList.Count,
            ["bundles"] = AssetSys.Scheduler!.LoadedBundles,
            ["handles"] = AssetSys.Metrics!.ActiveAssetHandles,
            ["sounds"] = game.Host.Service<AudioService>().PlayingEvents.Count(),
            [OldVehicles] = pastVehicles.Count(static vehicle => vehicle.IsAlive),
            [Heap] = (int)(bytes >> 20),
            [Process] = (int)(Environment.WorkingSet >> 20)
        });
    }

    /// <summary>Names the counts that grow over these visits, with their values.</summary>
    public static IEnumerable<string> WhatGrows(IReadOnlyList<ResourceCounts> visits) =>
        from name in visits[0].Figures.Keys
        let course = visits.Select(visit => visit.Figures[name]).ToArray()
        where Grows(course, Noise.GetValueOrDefault(name))
        select $"{name} grow: {string.Join(", ", course)}";

    /// <summary>
    /// A screen or a pool that is needed for the first time raises a count once, and some counts vary with the size of the last battle. Only a leak
    /// sets one record after the other and never comes down again.
    /// </summary>
    public static bool Grows(int[] course, int noise)
    {
        int records = 0, highest = course.Take(2).Max();
        foreach (int figure in course)
        {
            if (figure > highest + noise)
                (records, highest) = (records + 1, figure);
        }

        return records >= Math.Max(4, course.Length / 5) && course.TakeLast(course.Length / 3).Min() > course.Take(course.Length / 2).Max();
    }

    public override string ToString() => string.Join(", ", Figures.Select(static figure => $"{figure.Value} {figure.Key}"));

    /// <summary>
    /// Clears the thread-local arrays of a pool, which the runtime keeps for a while. They add some megabytes whenever another thread has read a
    /// large file, and would hide the game's own leaks. When memory is short, the runtime does the same.
    /// </summary>
    private static void EmptyPool<T>()
    {
        ArrayPool<T> pool = ArrayPool<T>.Shared;
        FieldInfo threads = pool.GetType().GetField("_allTlsBuckets", BindingFlags.Instance | BindingFlags.NonPublic)!;
        foreach (object thread in (IEnumerable)threads.GetValue(pool)!)
            Array.Clear((Array)thread.GetType().GetProperty("Key")!.GetValue(thread)!);
    }

    private static int Size(Transform tree) => 1 + tree.Children.Sum(Size);
}
