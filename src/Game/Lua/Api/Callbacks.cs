namespace Vantrel.Core.Delegate;

/// <summary>Where the gunner's sight is.</summary>
public delegate Transform GunnerTransformProviderDelegate();

public delegate void OnBattleSceneLoadedDelegate();
public delegate void OnBattleUILoadedDelegate();
public delegate void OnVehicleThumbnailLoadedDelegate(UiSprite? thumbnail);

/// <summary>A key was bound to an action of a script.</summary>
public delegate void OnKeyRegistered(string actionName, string keyCode);
public delegate void OnKeyUnregistered(string actionName);

public static class UIAPIDelegate
{
    public delegate void OnPopupClick(bool isConfirm);
}
