using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Raised when a screen over the scene has switched between its mouse and touch layouts.</summary>
public sealed class MobileLayoutChangedEvent : IVtrEvent;

/// <summary>Switch between the mouse and touch layouts of a screen. Starts with the one for the current device.</summary>
public sealed class MobileLayoutSwitch(Control root, Toggle toggle)
{
    public const string MobileClass = "mobile-platform";

    public bool IsMobile { get; private set; }
    public Action<bool>? onChanged { get; set; }

    public void Init() => Apply(GameDataManager.isMobile || InputActionManager.IsTouchScreen());

    public void Set(bool mobile)
    {
        if (mobile == IsMobile)
            return;

        Apply(mobile);
        onChanged?.Invoke(mobile);
        VtrEventManager.FastDispatchEvent<MobileLayoutChangedEvent>();
    }

    public void Attach() => toggle.Changed += Set;

    public void Detach() => toggle.Changed -= Set;

    private void Apply(bool mobile)
    {
        IsMobile = mobile;
        root.Classes.Set(MobileClass, mobile);
        toggle.SetQuietly(mobile);
    }
}
