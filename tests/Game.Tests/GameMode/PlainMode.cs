/*
 * Records the start and the exit of a mode in Calls, each after the base class has done its own
 * part.
 */
using Vantrel.Core;

namespace Vantrel.Tests.GameMode;

/// <summary>A mode without rules of its own.</summary>
internal class PlainMode : BaseGameMode
{
    public List<string> Calls { get; } = [];

    public override bool IsOfflineMode() => true;

    public override void OnStartNode()
    {
        base.OnStartNode();
        Calls.Add("start");
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        Calls.Add("exit");
    }
}
