using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;

namespace Vantrel.Tests.LongRuns;

/// <summary>What a game holds at one moment. Whatever grows from one visit to the garage to the next has been left behind.</summary>
/// <param name="Counts">By name.</param>
/// <param name="OldVehicles">Those of past battles that something still refers to.</param>
internal sealed record Census(SortedDictionary<string, int> Counts, int OldVehicles, double Megabytes)
{
    public static Census Take(HeadlessGame game, IEnumerable<WeakReference> pastVehicles)
    {
        // Every tank is made of other parts, and the player may have come home in any of them.
        SceneObject shown = GarageManager.Instance.GetVehicle()!.Object;
        long bytes = GC.GetTotalMemory(forceFullCollection: true);
        return new Census(new SortedDictionary<string, int>
        {
            ["objects"] = game.Host.Roots.Sum(root => Size(root.Transform)) - Size(shown.Transform),
            ["entities"] = GameWorldRunner.World!.Entities.Count,
            ["listeners"] = VtrEventManager.ListenerCount,
            ["back-listeners"] = ExitEvent.Instance.Count,
            ["units"] = Identity.GlobalTeamList.Count,
            ["bundles"] = AssetSys.Scheduler!.LoadedBundles,
            ["handles"] = AssetSys.Metrics!.ActiveAssetHandles,
            ["sounds"] = game.Host.Service<AudioService>().PlayingEvents.Count()
        }, pastVehicles.Count(static vehicle => vehicle.IsAlive), bytes / (double)(1 << 20));
    }

    /// <summary>
    /// What was higher at every visit of the last third than at any of the first half. Pools and caches fill up early and then
    /// go up and down with the size of the last battle; only a leak does this.
    /// </summary>
    public static IEnumerable<string> WhatGrows(IReadOnlyList<Census> visits)
    {
        const double memoryMargin = 1.1;
        const int pooledVehicles = 10;
        Census[] early = [.. visits.Take((visits.Count + 1) / 2)], late = [.. visits.TakeLast(Math.Max(1, visits.Count / 3))];
        return visits[0].Counts.Keys.Select(name => Growth(name, visit => visit.Counts[name], static most => most))
            .Append(Growth("old vehicles", static visit => visit.OldVehicles, static most => most + pooledVehicles))
            .Append(Growth("megabytes", static visit => visit.Megabytes, static most => most * memoryMargin))
            .OfType<string>();

        string? Growth(string what, Func<Census, double> figure, Func<double, double> allowed) =>
            late.Min(figure) > allowed(early.Max(figure)) ? $"The {what} grow: {string.Join(", ", visits.Select(visit => Math.Round(figure(visit))))}" : null;
    }

    public override string ToString() =>
        $"{string.Join(", ", Counts.Select(static count => $"{count.Value} {count.Key}"))}, {OldVehicles} old vehicles, {Megabytes:0.0} MB";

    private static int Size(Transform tree) => 1 + tree.Children.Sum(Size);
}
