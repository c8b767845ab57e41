/*
 * Pins down the order in which a parent and its child get their component hooks, by letting both
 * write to one shared log from activation to removal.
 */
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneTests
{
    [Fact]
    public void Hooks_run_parent_before_child_and_leave_in_reverse()
    {
        using var host = new SceneHost(new StepClock());
        var log = new List<string>();
        SceneObject parent = Scene.Create("parent");
        // Inactive before it gets a component, so the whole branch stays silent, and activating
        // the parent later wakes the child too.
        parent.Active = false;
        parent.Add<Diary>(d => d.Log = log);
        Scene.Create("child", parent.Transform).Add<Diary>(d => d.Log = log);
        Assert.Empty(log);

        parent.Active = true;
        host.StepFrame(0.02f);
        // Takes effect only at the end of the next step: both objects still get a second "frame"
        // entry before they are disabled and removed.
        parent.Destroy();
        host.StepFrame(0.02f);

        Assert.Equal(
            ["created parent", "created child", "enabled parent", "enabled child", "first parent", "first child", "frame parent", "frame child",
             "frame parent", "frame child", "disabled child", "removed child", "disabled parent", "removed parent"], log);
    }

    private sealed class Diary : SceneComponent
    {
        public List<string> Log = [];

        protected override void OnCreated() => Log.Add("created " + Name);
        protected override void OnEnabled() => Log.Add("enabled " + Name);
        protected override void OnFirstFrame() => Log.Add("first " + Name);
        protected override void OnFrame(float dt) => Log.Add("frame " + Name);
        protected override void OnDisabled() => Log.Add("disabled " + Name);
        protected override void OnRemoved() => Log.Add("removed " + Name);
    }
}
