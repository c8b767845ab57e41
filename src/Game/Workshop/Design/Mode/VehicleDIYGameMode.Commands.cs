using Vantrel.Core.GameMode.VehicleDIY;
using VehicleDIYCommandContainer = Vantrel.Core.CommandContainer<Vantrel.Core.GameMode.VehicleDIY.VehicleDIYBaseCommand, Vantrel.Core.GameMode.VehicleDIYGameMode>;

namespace Vantrel.Core.GameMode;

// Two undo histories: one for the whole vehicle, and one for the mesh being modelled, which is cleared when modelling ends.
public sealed partial class VehicleDIYGameMode
{
    internal const float RefusalMilliseconds = 4000;
    private const float NoticeMilliseconds = 500;

    private readonly VehicleDIYCommandContainer _objectCommands, _meshCommands;
    private Task _lastEdit = Task.CompletedTask;
    private int _runningEdits;

    /// <summary>Raised after a command was executed, undone or redone, and after another design was opened.</summary>
    public StableEvent OnCommandsChanged { get; } = new();

    public PropValue<EEditType> CurEditType { get; } = new(EEditType.Object);

    /// <summary>True while a command, a rebuild or a save is running. Nothing can be undone then.</summary>
    public bool IsBusy => isApplyingRuleChanges.Get() || _runningEdits > 0;

    /// <summary>The history of the current edit mode: that of the vehicle, or that of the mesh being modelled.</summary>
    public VehicleDIYCommandContainer GetCommands() => CurEditType.Get() == EEditType.Object ? _objectCommands : _meshCommands;

    /// <summary>
    /// Executes a command, unless it changes nothing. If the design has no room for its data, tells the player instead.
    /// </summary>
    public void ExecuteCommand(VehicleDIYBaseCommand command, bool isReDo)
    {
        if (!isReDo && (command.ChangesNothing || !HasRoomFor(command.AddedBytes)))
            return;

        GetCommands().ExecuteCommand(command, isReDo);
        ShowNotice("ExecuteCommand", command.GetName());
    }

    public void RollCommand()
    {
        if (!IsBusy && GetCommands().RollCommand(out string name))
            ShowNotice("RollCommand", name);
    }

    public void ReDoCommand()
    {
        if (!IsBusy && GetCommands().ReDoCommand(out string name))
            ShowNotice("ReDoCommand", name);
    }

    /// <summary>True if the design has room for this many more bytes of binary data. Otherwise the player is told.</summary>
    public bool HasRoomFor(long bytes)
    {
        if (bytes <= 0 || CurUserDefined.Get().HasRoomFor(bytes))
            return true;

        GameDialog.ShowToast(DIYUserDefined.DescribeFull(), RefusalMilliseconds);
        return false;
    }

    /// <summary>Runs commands one after the other, since each relies on the result of the previous one.</summary>
    internal void RunEdit(string name, Func<Task> work) => RunEditAsync(work).Forget(name);

    private async Task RunEditAsync(Func<Task> work)
    {
        Task before = _lastEdit;
        var done = new TaskCompletionSource();
        _lastEdit = done.Task;
        _runningEdits++;
        try
        {
            await before;
            if (IsRunning)
                await work();
        }
        finally
        {
            _runningEdits--;
            done.SetResult();
        }
    }

    private async Task WaitForEdits()
    {
        while (IsBusy)
            await Frame.Next();
    }

    private void ShowNotice(string textKey, string nameKey)
    {
        OnCommandsChanged.Invoke();
        GameDialog.ShowToast(LocalizationManager.Format(textKey, LocalizationManager.Get(nameKey)), NoticeMilliseconds);
    }
}
