using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A layer without entries of its own that stays open from the start to the end.</summary>
public sealed class GameMainUICtrl : CanvasGameComponent
{
    public override string GetLoadPath() => "gamemain.ui";
    public override int GetUIOrder() => 12;
    public override Type GetViewType() => typeof(GameMainPanel_UIViewResource);
    public override bool IsPersistent() => true;

    public override void OnActivate()
    {
        AddChild<GameMainInstallUIComponent>();
        AddChild<GameMainBuildVersionUIComponent>();
    }
}

/// <summary>A part of the main layer.</summary>
public abstract class GameMainUIComponent : CanvasChildComponent
{
    protected GameMainPanel_UIViewResource view => (GameMainPanel_UIViewResource)RootUI.ViewResource;
}

public sealed class GameMainPanel_UIViewResource : UIViewResource
{
    [At("#txt_BuildVersion")] public TextBlock buildVersion = null!;
}
