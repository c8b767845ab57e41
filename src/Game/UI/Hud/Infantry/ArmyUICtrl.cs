/*
 * Hosts the soldier's canvas HUD and rebuilds its parts for each pawn. InitComponents stores the
 * pawn and adds the crosshair, damage and touch components, which reach the pawn, its container
 * and the view through the properties of ArmyUIComponent. The view class at the end maps its
 * fields to elements by path.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>HUD of the player's soldier: crosshair, hit markers, and touch controls.</summary>
public sealed class ArmyUICtrl : CanvasGameComponent
{
    /// <summary>
    /// Null until InitComponents has run. The parts read it without a check.
    /// </summary>
    public BattleArmyPawn? armyPawn { get; private set; }

    public ArmUISystem_UIViewResource? GetView() => ViewResource as ArmUISystem_UIViewResource;

    public override string GetLoadPath() => "armuisystem.ui";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(ArmUISystem_UIViewResource);
    public override UiBand GetPanelSettings() => UiBand.Vehicle;

    public void InitComponents(BattleArmyPawn pawn)
    {
        // The old parts go before the pawn changes, and the new ones come after, because they read
        // armyPawn through their root, some as soon as they are activated.
        RemoveChildren();
        armyPawn = pawn;
        AddChild<ArmyCrosshairComponent>();
        AddChild<ArmyDamageComponent>();
        AddChild<ArmyMobileInputComponent>();
    }
}

/// <summary>Part of a soldier's HUD.</summary>
public abstract class ArmyUIComponent : CanvasChildComponent
{
    protected ArmyUICtrl root => (ArmyUICtrl)RootUI;
    /// <summary>
    /// Looked up through the root at each use. It relies on the view resource being loaded and of
    /// the expected type.
    /// </summary>
    protected ArmUISystem_UIViewResource view => root.GetView()!;
    protected BattleArmyPawn ArmyPawn => root.armyPawn!;
    protected ArmyComponentContainer Container => ArmyPawn.Container;
}

/// <summary>
/// The fields start as null! and depend on their At paths, so renaming an element in the layout
/// means changing its path here too.
/// </summary>
public sealed class ArmUISystem_UIViewResource : UIViewResource
{
    /// <summary>
    /// Touch has no slash at its end, so the paths below add one; Cross and Lines already end with
    /// theirs. Lines + "#obj_CrossHairUp" gives
    /// "#obj_CrossHair/#obj_DynamnicCrossHair/#obj_CrossHairUp".
    /// </summary>
    private const string Touch = "PixelMatch/Middle/#obj_Android", Cross = "#obj_CrossHair/", Lines = Cross + "#obj_DynamnicCrossHair/";

    [At(Touch)] public Control android = null!;
    [At(Touch + "/#obj_MoveJoystick")] public Joystick moveJoystick = null!;
    [At(Touch + "/#btn_Fire")] public PressUIController fire = null!;
    [At(Touch + "/#btn_SubFire")] public PressUIController subFire = null!;
    [At(Touch + "/#btn_Zoom")] public Button zoom = null!;
    [At(Touch + "/#btn_Jump")] public Button jump = null!;
    [At(Touch + "/#btn_Reload")] public Button reload = null!;
    [At(Touch + "/#btn_Crouch")] public Button crouch = null!;
    [At(Touch + "/#btn_SwitchWeapon")] public Button switchWeapon = null!;

    [At("PixelMatch/Middle/DamageRect/#obj_DamageTemplate")] public TemplateSlot damageTemplate = null!;
    [At("PixelMatch/DamageTool/Data/#txt_Damage")] public TextBlock damage = null!;
    [At("PixelMatch/DamageTool/Data/#txt_Destroy")] public TextBlock destroy = null!;

    [At(Cross + "#obj_StaticCrossHair")] public Icon staticCrossHair = null!;
    [At(Lines + "#obj_CrossHairUp")] public Icon crossHairUp = null!;
    [At(Lines + "#obj_CrossHairDown")] public Icon crossHairDown = null!;
    [At(Lines + "#obj_CrossHairLeft")] public Icon crossHairLeft = null!;
    [At(Lines + "#obj_CrossHairRight")] public Icon crossHairRight = null!;
    /// <summary>
    /// Both markers lie beside the group of lines and not in it, so hiding the lines leaves them
    /// visible.
    /// </summary>
    [At(Cross + "#obj_CrosshairKill")] public Control crosshairKill = null!;
    [At(Cross + "#obj_CrosshairHit")] public Control crosshairHit = null!;
}
