using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A screen over the scene has changed between its layouts for mouse and for fingers.</summary>
public sealed class MobileLayoutChangedEvent : IVtrEvent;

/// <summary>Whether a screen is laid out for fingers. It begins as the player's device suggests, and the player may switch.</summary>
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
