/*
 * Creates one button per trailer on activation, if the battle is offline and the vehicle has
 * trailers. Buttons, lights and trailers are matched by their position in the list. A click
 * detaches or attaches the trailer and refreshes the lights at once; QuarterTick refreshes them
 * regularly, as reach changes while driving.
 */
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Core;

/// <summary>In offline battles, a button for each trailer, to detach or attach it. A light shows whether it is attached or within reach.</summary>
public sealed class TankUITrailerComponent : TankUIComponent, IQuarterTickable
{
    private const int NoticeMilliseconds = 1000;

    private static readonly IBrush attachedStatus = new ImmutableSolidColorBrush(Colors.Lime), canReAttachStatus = new ImmutableSolidColorBrush(Colors.Blue), canNotAttachStatus = new ImmutableSolidColorBrush(Colors.Red);

    /// <summary>
    /// Lights in the order of Trailers; stays empty if the controls were never enabled, which
    /// leaves RefreshTrailerStatus nothing to do.
    /// </summary>
    private Border[] trailerStatusImgs = [];
    private bool _isSecondTick;

    private List<DIYTrailerComponent> Trailers => vehicleInitSystem.referenceManager!.trailerComponetList;

    public override void OnActivate()
    {
        base.OnActivate();
        bool isEnableTrailerControls = GameDataManager.OfflineMode.Get() && Trailers.Count > 0;
        view.trailerBar.IsVisible = isEnableTrailerControls;
        if (!isEnableTrailerControls)
            return;

        var trailerPoolList = new UIPoolComponent(view.trailerTemplate);
        trailerStatusImgs = [.. Trailers.Select((_, number) =>
        {
            var button = (Button)trailerPoolList.Get();
            OnClick(button, () => OnClickTrailerBtn(number));
            return button.Part<Border>("Status");
        })];
        RefreshTrailerStatus();
    }

    public void QuarterTick(float interval)
    {
        // Halves the refresh rate: the first tick sets the flag and does nothing, the second
        // clears it and refreshes.
        _isSecondTick = !_isSecondTick;
        if (!_isSecondTick)
            RefreshTrailerStatus();
    }

    private void OnClickTrailerBtn(int trailerIndex)
    {
        // Looked up at the time of the click, by the number the button got on activation.
        DIYTrailerComponent trailer = Trailers[trailerIndex];
        if (trailer.IsAttached)
            trailer.DeAttach();
        else if (trailer.FindHitch(vehicleInitSystem) is { } body)
            trailer.ReAttach(body);
        else
            GameDialog.ShowToast(LocalizationManager.Get("TrailerOutOfReach"), NoticeMilliseconds);
        RefreshTrailerStatus();
    }

    private void RefreshTrailerStatus()
    {
        // Zip stops at the shorter list, so a trailer without a light is skipped. FindHitch runs
        // for detached trailers only: a hitch gives blue, none gives red.
        foreach ((DIYTrailerComponent trailer, Border light) in Trailers.Zip(trailerStatusImgs))
            light.Background = trailer.IsAttached ? attachedStatus : trailer.FindHitch(vehicleInitSystem) is null ? canNotAttachStatus : canReAttachStatus;
    }
}
