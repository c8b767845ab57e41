/*
 * Moves components through their state flags and calls the matching hook at each change.
 * UpdateActivity finds out whether a tree has to wake or sleep; both mark the whole tree first and
 * then call hooks from a collected list. An enabled component waits in _awaitingFirstFrame until
 * RunFirstFrames has called its first hook, and then joins the step, frame and late lists that
 * RunHooks walks. Flags change before the hook runs, so a hook that switches components on or off
 * meets the new state in nested calls.
 */
namespace Vantrel.Engine;

// Life cycle of components: which of them are active, and which hooks run for them.
public sealed partial class SceneHost
{
    private readonly HookList _stepHooks = new();
    private readonly HookList _frameHooks = new();
    private readonly HookList _lateHooks = new();
    private readonly List<SceneComponent> _awaitingFirstFrame = [];
    /// <summary>
    /// A stack, not one shared list: a hook called by Wake may wake another tree while the outer
    /// list is still being walked.
    /// </summary>
    private readonly Stack<List<SceneComponent>> _spareLists = [];

    /// <summary>Activates or deactivates a tree, as its top and the objects above it require.</summary>
    internal void UpdateActivity(SceneObject top)
    {
        if (!top.InScene)
            return;

        // An object without a parent depends on its own switch alone. Below an inactive parent the
        // result is false, so switching the child on wakes nothing until the parent wakes.
        bool isActive = top.Active && (top.Transform.Parent?.Object.ActiveInTree ?? true);
        if (isActive && !top.ActiveInTree)
            Wake(top);
        else if (!isActive && top.ActiveInTree)
            Sleep(top);
    }

    /// <summary>Runs the first hooks of a component that joins a living object.</summary>
    internal void Wake(SceneComponent component)
    {
        // On an inactive object both calls do nothing; the component is then picked up when its
        // tree wakes.
        EnsureCreated(component);
        EnsureEnabled(component);
    }

    internal void EnabledChanged(SceneComponent component)
    {
        if (component.Enabled)
            EnsureEnabled(component);
        else
            EnsureDisabled(component);
    }

    private void Wake(SceneObject top)
    {
        // Hooks may change the tree, so they are called from a list that was made beforehand.
        List<SceneComponent> woken = TakeList();
        MarkActive(top, woken);
        // Two passes, so each OnEnabled can rely on OnCreated having run throughout the tree. A
        // component that disables itself in OnCreated gets no OnEnabled.
        foreach (SceneComponent component in woken)
            EnsureCreated(component);
        foreach (SceneComponent component in woken)
            EnsureEnabled(component);
        Return(woken);
    }

    private void Sleep(SceneObject top)
    {
        List<SceneComponent> sleepers = TakeList();
        MarkInactive(top, sleepers);
        // Backwards, so children are disabled before their parents, and the last component of an
        // object first.
        for (int i = sleepers.Count - 1; i >= 0; i--)
            EnsureDisabled(sleepers[i]);
        Return(sleepers);
    }

    private static void MarkActive(SceneObject thing, List<SceneComponent> woken)
    {
        thing.ActiveInTree = true;
        woken.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.ChildList)
        {
            if (child.Object.Active)
                MarkActive(child.Object, woken);
        }
    }

    private static void MarkInactive(SceneObject thing, List<SceneComponent> sleepers)
    {
        thing.ActiveInTree = false;
        sleepers.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.ChildList)
        {
            if (child.Object.ActiveInTree)
                MarkInactive(child.Object, sleepers);
        }
    }

    private static void EnsureCreated(SceneComponent component)
    {
        // An earlier hook from the same list may have removed the component or put its object to
        // sleep.
        if (component.Has(ComponentState.Created) || component.IsGone || !component.Object.ActiveInTree)
            return;

        component.State |= ComponentState.Created;
        Call(component, static c => c.CallCreated());
    }

    private void EnsureEnabled(SceneComponent component)
    {
        bool isReady = component.Has(ComponentState.Created) && component.Object.ActiveInTree;
        if (component.IsWorking || !component.Enabled || !isReady)
            return;

        component.State |= ComponentState.Enabled;
        Call(component, static c => c.CallEnabled());
        if (!component.IsWorking)
            return;   // its own hook has switched it off again

        // The first-frame hook runs only once, so a component that had it goes straight back to
        // the lists.
        if (component.Has(ComponentState.Started))
        {
            Join(component);
        }
        else if (!component.Has(ComponentState.Waiting))
        {
            // The flag prevents a second entry when a component is disabled and enabled again
            // before its first frame.
            component.State |= ComponentState.Waiting;
            _awaitingFirstFrame.Add(component);
        }
    }

    private void EnsureDisabled(SceneComponent component)
    {
        if (!component.IsWorking)
            return;

        component.State &= ~ComponentState.Enabled;
        // The lists rebuild only when something was added or they are dirty; without the mark they
        // would keep the component.
        if (component.Metadata.Step)
            _stepHooks.MarkDirty();
        if (component.Metadata.Frame)
            _frameHooks.MarkDirty();
        if (component.Metadata.Late)
            _lateHooks.MarkDirty();
        Call(component, static c => c.CallDisabled());
    }

    private void Join(SceneComponent component)
    {
        if (component.Metadata.Step)
            _stepHooks.Add(component);
        if (component.Metadata.Frame)
            _frameHooks.Add(component);
        if (component.Metadata.Late)
            _lateHooks.Add(component);
    }

    private void RunFirstFrames()
    {
        // The list may grow meanwhile: what a first frame creates has its own first frame in the same loop.
        for (int i = 0; i < _awaitingFirstFrame.Count; i++)
        {
            SceneComponent component = _awaitingFirstFrame[i];
            component.State &= ~ComponentState.Waiting;
            // Started stays unset here, so enabling the component later queues it again.
            if (!component.IsWorking)
                continue;

            component.State |= ComponentState.Started;
            Call(component, static c => c.CallFirstFrame());
            if (component.IsWorking)
                Join(component);
        }

        _awaitingFirstFrame.Clear();
    }

    private void CallRemoved(SceneComponent component)
    {
        EnsureDisabled(component);
        if (!component.Has(ComponentState.Created))
            return;

        // Clearing Created keeps OnRemoved from running twice.
        component.State = ComponentState.None;
        Call(component, static c => c.CallRemoved());
    }

    private static void Call(SceneComponent component, Action<SceneComponent> hook)
    {
        try
        {
            hook(component);
        }
        catch (BudgetExceededException)
        {
            // The budget throws again at the next charge, and when Close is called.
        }
        catch (Exception e)
        {
            ReportHook(component, e);
        }
    }

    private static void RunHooks(HookList hooks, Action<SceneComponent, float> call, float dt)
    {
        foreach (SceneComponent component in hooks.Walk())
        {
            // An earlier hook in this walk may have disabled the component, which stays listed
            // until the next walk.
            if (!component.IsWorking)
                continue;

            try
            {
                call(component, dt);
            }
            catch (Exception e)
            {
                ReportHook(component, e);
            }
        }
    }

    private static void ReportHook(SceneComponent component, Exception e) =>
        EngineLog.Error($"{component.GetType().Name} on '{component.Object.Name}' failed: {e.Message}", e);

    private List<SceneComponent> TakeList() => _spareLists.TryPop(out List<SceneComponent>? list) ? list : [];

    private void Return(List<SceneComponent> list)
    {
        list.Clear();
        _spareLists.Push(list);
    }
}
