using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>List beside the crosshair with the results of the player's shots and his rewards, newest first.</summary>
public sealed class VehicleBaseDamageComponent : VehicleBaseComponent, IQuarterTickable
{
    private const float RowSeconds = 2;

    /// <summary>Maximum length of the list. Without a limit, rapid fire with up to thirty hits a second would fill the screen.</summary>
    private const int MaxRows = 8;

    private readonly List<(float StartTime, Control Row)> _rows = [];
    private UIPoolComponent _pool = null!;

    private static BuiltInIconConfig Icons => GameRoot.GlobalCoreConfig.builtInIconConfig;

    public override void OnActivate() => _pool = new UIPoolComponent(view.damageTemplate);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<WarZoneSPRewardEvent>(OnReward);
        foreach (IBaseFireSystem gun in Vehicle.GetBaseFireSystems())
            ListenTo(gun);
        Listen((Vehicle as VehicleInitSystem)?.vehicleComponents.tankfireList, OnGunsChanged);
    }

    public void QuarterTick(float interval)
    {
        for (int i = _rows.Count - 1; i >= 0; i--)
        {
            if (GameTime.Now - _rows[i].StartTime > RowSeconds)
                RemoveRow(i);
        }
    }

    private void RemoveRow(int index)
    {
        _pool.Release(_rows[index].Row);
        _rows.RemoveAt(index);
    }

    private void OnGunsChanged(ObservedList<TankFire> guns, ListChangedEventArgs<TankFire> change)
    {
        if (change.Action == ListChangedAction.Add)
            ListenTo(change.Item);
    }

    /// <summary>
    /// Subscribes to a gun's hits. Unsubscribes first, or hits would count twice: a drone's gun is
    /// added repeatedly, and stays subscribed after its removal so that its last shots count.
    /// </summary>
    private void ListenTo(IBaseFireSystem gun)
    {
        StopListening(gun.OnDamaged, OnDamaged);
        StopListening(gun.OnDestroyed, OnDestroyed);
        Listen(gun.OnDamaged, OnDamaged);
        Listen(gun.OnDestroyed, OnDestroyed);
    }

    private void OnDamaged(int damage, Vector3 hitPosition)
    {
        if (damage > 0)
            AddInformation(Icons.damageIcon, LocalizationManager.Get("HitDamage"), StringManager.Instance.GetString(damage));
    }

    private void OnDestroyed(BaseInitSystem victim) =>
        AddInformation(Icons.destroyIcon, LocalizationManager.Get("DestroyVehicle"), victim.VehicleInfo?.GetDisplayName() ?? "");

    private void OnReward(WarZoneSPRewardEvent reward) => AddInformation(Icons.damageIcon, reward.Reason, $"+{reward.Amount} SP");

    private void AddInformation(Texture? icon, string title, string value)
    {
        if (_rows.Count == MaxRows)
            RemoveRow(0);
        Control row = _pool.Get();
        view.damageList.Children.Move(view.damageList.Children.IndexOf(row), 0);
        row.Part<TextBlock>("Title").Text = title;
        row.Part<TextBlock>("Number").Text = value;
        row.Part<Icon>("Icon").Sprite = UiSprite.Of(icon);
        UiAnimation.Play(row, "Row");
        _rows.Add((GameTime.Now, row));
    }
}
