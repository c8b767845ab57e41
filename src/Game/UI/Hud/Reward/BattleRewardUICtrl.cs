/*
 * Defines the reward screen by its layout, order and view type, and gives it one child,
 * BattleRewardUIComponent, which does the work. The view class holds the controls of the layout,
 * each tied to an element by the path in its At attribute. BattleRewardUIComponent casts the
 * screen's view to this class, so GetViewType has to keep returning it.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Reward screen after a battle: the results of the player's vehicles, and the income.</summary>
public sealed class BattleRewardUICtrl : CanvasGameComponent
{
    public override string GetLoadPath() => "battlereward.ui";
    public override int GetUIOrder() => 2;
    public override Type GetViewType() => typeof(BattleRewardPanel_UIViewResource);
    public override void OnActivate() => AddChild<BattleRewardUIComponent>();
}

/// <summary>
/// The fields start as null despite their types and are usable only once the view has been bound to
/// the layout. Renaming or moving an element in the layout means changing its path here too.
/// </summary>
public sealed class BattleRewardPanel_UIViewResource : UIViewResource
{
    /// <summary>
    /// Every other path starts with this element, so the animation that plays on it covers all the
    /// controls below.
    /// </summary>
    [At("#obj_PixelMatch")] public Control pixelMatch = null!;
    [At("#obj_PixelMatch/#btn_Next")] public Button next = null!;

    // Vehicle and battle.
    [At("#obj_PixelMatch/LoadingBg/#img_LoadingProgress")] public Bar loadingProgress = null!;
    /// <summary>
    /// Position in the row of rewards, such as "1/3".
    /// </summary>
    [At("#obj_PixelMatch/LoadingBg/#txt_Count")] public TextBlock count = null!;
    [At("#obj_PixelMatch/#txt_VehicleName")] public TextBlock vehicleName = null!;
    [At("#obj_PixelMatch/Map/#txt_MapName")] public TextBlock mapName = null!;
    [At("#obj_PixelMatch/Time/#txt_BattleTime")] public TextBlock battleTime = null!;
    [At("#obj_PixelMatch/Result/#obj_Victory")] public Control victory = null!;
    [At("#obj_PixelMatch/Result/#obj_Defeat")] public Control defeat = null!;

    // Results.
    [At("#obj_PixelMatch/#obj_Deeds")] public Control deeds = null!;
    [At("#obj_PixelMatch/#obj_Deeds/#txt_Damage")] public TextBlock damage = null!;
    [At("#obj_PixelMatch/#obj_Deeds/#txt_BlockDamage")] public TextBlock blockDamage = null!;
    [At("#obj_PixelMatch/#obj_Deeds/#txt_DestroyVehicle")] public TextBlock destroyVehicle = null!;
    [At("#obj_PixelMatch/#obj_Deeds/#txt_Hit")] public TextBlock hit = null!;
    /// <summary>
    /// Lies inside the deeds element, so hiding the deeds hides this toggle too, whatever its own
    /// visibility.
    /// </summary>
    [At("#obj_PixelMatch/#obj_Deeds/#toggle_DisplayModule")] public Toggle displayModule = null!;

    // Income.
    [At("#obj_PixelMatch/#obj_IncomeData")] public Control incomeData = null!;
    [At("#obj_PixelMatch/#obj_IncomeData/#txt_Coin")] public TextBlock coin = null!;
    [At("#obj_PixelMatch/#obj_IncomeData/#txt_Exp")] public TextBlock exp = null!;
    [At("#obj_PixelMatch/#obj_IncomeData/#txt_Equipment")] public TextBlock equipment = null!;
    [At("#obj_PixelMatch/#obj_IncomeData/#btn_IncomeDetail")] public Button incomeDetail = null!;
    /// <summary>
    /// A sibling of the income element, not a child, so opening or closing the details leaves the
    /// coins and experience in place.
    /// </summary>
    [At("#obj_PixelMatch/#obj_DetailData")] public Control detailData = null!;
    [At("#obj_PixelMatch/#obj_DetailData/RawCoin/#txt_RawCoin")] public TextBlock rawCoin = null!;
    [At("#obj_PixelMatch/#obj_DetailData/Repair/#txt_Repair")] public TextBlock repair = null!;
    [At("#obj_PixelMatch/#obj_DetailData/Ammunition/#txt_Ammunition")] public TextBlock ammunition = null!;
}
