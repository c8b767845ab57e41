/*
 * Gives HUD components typed access to the elements they drive, one public field per element, each
 * tied to a path by its At attribute. It holds no logic: TankUIModuleComponent and
 * TankUIReloadComponent reach the fields through view, then set text, fill, tint and visibility,
 * attach click handlers or fill pools from the template slots. A nested element repeats the path
 * of its container as a prefix, so renaming a container segment means changing the path of each
 * field below it. The null! initialisers merely quiet the compiler, so the fields must be assigned
 * before a component's OnActivate reads them.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Elements of the HUD for ground vehicles and ships.</summary>
public sealed class TankUIPanel_UIViewResource : UIViewResource
{
    // Sight, binoculars and crosshairs.
    [At("#rtrans_Sight")] public Control sight = null!;
    [At("#obj_Binocular")] public BinocularMask binocular = null!;
    /// <summary>
    /// Root of the whole HUD apart from sight, binocular, classicCameraAim and what lies inside the
    /// sight. Hiding it therefore also hides commonReloading, while zoomReloading, which sits under
    /// the sight, is unaffected.
    /// </summary>
    [At("#trans_PixelMatch")] public Control pixelMatch = null!;
    [At("#obj_ClassicCameraAim")] public Control classicCameraAim = null!;
    /// <summary>
    /// Takes the place of commonReloading while the player camera's inZoomState is true.
    /// TankUIReloadComponent picks the label anew at each write and remembers which one it wrote
    /// last, so entering the sight forces a write even if the time has not changed by a tenth.
    /// </summary>
    [At("#rtrans_Sight/#txt_ZoomReloading")] public TextBlock zoomReloading = null!;
    [At("#rtrans_Sight/#rtrans_SightRect")] public Control sightRect = null!;
    [At("#rtrans_Sight/#txt_ZoomFireState")] public TextBlock zoomFireState = null!;
    [At("#trans_PixelMatch/#rtrans_FFCenter")] public Control fFCenter = null!;
    [At("#trans_PixelMatch/#obj_CrossHair")] public TemplateSlot crossHair = null!;
    [At("#trans_PixelMatch/#obj_CrossHairKvrDot")] public DispersionRing crossHairKvrDot = null!;
    [At("#trans_PixelMatch/#obj_CrossHairKvrAim")] public Icon crossHairKvrAim = null!;
    [At("#trans_PixelMatch/#obj_DirectionIndicatorCameraAim")] public Control directionIndicatorCameraAim = null!;
    [At("#trans_PixelMatch/#res_Icons")] public UIResReference icons = null!;
    [At("#trans_PixelMatch/#obj_DirectionIndicatorCameraAim/#img_DirectionIndicatorCameraAimNormal")] public Ring directionIndicatorCameraAimNormal = null!;
    [At("#trans_PixelMatch/#obj_DirectionIndicatorCameraAim/#img_DirectionIndicatorCameraAimNotReloaded")] public Ring directionIndicatorCameraAimNotReloaded = null!;
    [At("#trans_PixelMatch/#obj_DirectionIndicatorCameraAim/#img_DirectionIndicatorCameraAimReloading")] public Ring directionIndicatorCameraAimReloading = null!;

    // Elements around the crosshair.
    [At("#trans_PixelMatch/Middle/#txt_CommonFireState")] public TextBlock commonFireState = null!;
    [At("#trans_PixelMatch/Middle/#obj_ElevationTip")] public Control elevationTip = null!;
    /// <summary>
    /// Reload time outside the zoom state, rounded to tenths and never below 0.0: 3.27 seconds
    /// becomes 33 tenths, then "3.3s". While a simple gun loads, this is the time left; once it is
    /// ready, the label shows the full reload time without a unit. The text is replaced by a
    /// localized message when the gun on turn has nothing to fire, or between the shots of an
    /// energy weapon.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#txt_CommonReloading")] public TextBlock commonReloading = null!;
    [At("#trans_PixelMatch/Middle/#txt_PenetrateProb")] public TextBlock penetrateProb = null!;
    [At("#trans_PixelMatch/Middle/#txt_PenetrateProbInfo")] public TextBlock penetrateProbInfo = null!;
    /// <summary>
    /// Reload penalty in percent, taken from the main gun's coefficient minus one: 0.85 gives
    /// "-15%". Values above zero are cut to zero, so a coefficient of 1.1 leaves the text empty, as
    /// does having no main gun.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#txt_CommonReloadDebuff")] public TextBlock commonReloadDebuff = null!;
    /// <summary>
    /// Copied once per shell for magazine guns as well as drum guns, and each copy needs a
    /// FilledImage part called "Fill". A magazine of 8 gets eight copies, one of 9 gets none;
    /// disableMegaIcon also suppresses them. In a magazine, 3 shells left of 5 fill the first three
    /// copies. In a drum whose newest loaded slot is 1, copies 0 and 1 are full and copy 2 shows
    /// the progress of the next shell.
    /// </summary>
    [At("#trans_PixelMatch/Middle/Drum/#obj_TemplateDrumShell")] public TemplateSlot templateDrumShell = null!;
    [At("#trans_PixelMatch/#obj_RuntimeHits")] public Control runtimeHits = null!;
    [At("#trans_PixelMatch/#obj_RuntimeHits/#obj_RuntimeDestroyIcon")] public Control runtimeDestroyIcon = null!;
    [At("#trans_PixelMatch/#obj_RuntimeHits/#obj_RuntimeHitIcon")] public Control runtimeHitIcon = null!;
    [At("#trans_PixelMatch/#obj_RuntimeHits/#txt_RuntimeCount")] public TextBlock runtimeCount = null!;

    // Messages, shells, kits and driving.
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventCapture")] public Control eventCapture = null!;
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventRestore")] public Control eventRestore = null!;
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventRepair")] public Control eventRepair = null!;
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventMessage")] public Control eventMessage = null!;
    /// <summary>
    /// This text and the three after it each sit inside their own event block, so writing one has
    /// no visible effect while its block is hidden.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventCapture/#txt_CaptureProgress")] public TextBlock captureProgress = null!;
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventRestore/#txt_RestoreProgress")] public TextBlock restoreProgress = null!;
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventRepair/#txt_RepairProgress")] public TextBlock repairProgress = null!;
    [At("#trans_PixelMatch/BottomInfo/EventState/#obj_EventMessage/#txt_MessageContent")] public TextBlock messageContent = null!;
    [At("#trans_PixelMatch/BottomInfo/DamageTool/Data/#txt_TotalDestroy")] public TextBlock totalDestroy = null!;
    [At("#trans_PixelMatch/BottomInfo/DamageTool/Data/#txt_TotalDamage")] public TextBlock totalDamage = null!;
    /// <summary>
    /// Shown or hidden once per activation, by GameDataManager.IsHpRequired, and takes hpBar and hp
    /// with it.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_HpInfo")] public Control hpInfo = null!;
    /// <summary>
    /// Holds both kit buttons, so the medical kit is seen only if IsModuleMode is true and crew
    /// substitution is not automatic. Hiding this does not switch off the shortcut keys: they are
    /// registered regardless, and the toggle methods test the vehicle's state rather than
    /// visibility.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage")] public Control moduleDamage = null!;
    [At("#trans_PixelMatch/BottomInfo/#txt_VehicleSpeed")] public TextBlock vehicleSpeed = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_SmokeEmit")] public Button smokeEmit = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireExtinguisher")] public Button fireExtinguisher = null!;
    [At("#trans_PixelMatch/BottomInfo/#txt_VehicleRPM")] public TextBlock vehicleRPM = null!;
    [At("#trans_PixelMatch/BottomInfo/#txt_VehicleGear")] public TextBlock vehicleGear = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_HpInfo/#slider_HpBar")] public Bar hpBar = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_HpInfo/#txt_Hp")] public TextBlock hp = null!;
    /// <summary>
    /// Must contain FilledImage parts Point_1 up to Point_N, where N is
    /// VehicleModuleManager.MaxRepairKitCount, because OnActivate looks up each one by name. With 2
    /// kits left, Point_1 and Point_2 are full and Point_3 shows the recovery: 5 of 20 seconds
    /// remaining gives a fill of 0.75.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_RepairKit")] public Button repairKit = null!;
    /// <summary>
    /// Hidden while crew substitution is automatic. ToggleMedKit checks the same setting again,
    /// since the shortcut key reaches it without the button.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_MedKit")] public Button medKit = null!;
    /// <summary>
    /// Follows _isShowRepairKit. It can turn on only with a kit in stock, something to repair and
    /// no manual repair under way, and turning it on closes the crew list.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_RepairKit/#obj_RepairKitActive")] public Control repairKitActive = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_RepairKit/#txt_RepairKitShortKey")] public TextBlock repairKitShortKey = null!;
    /// <summary>
    /// Tinted by role, not by head count: with one of two loaders working it stays white, with both
    /// out it turns red. A role the vehicle does not have is ignored, because its total is 0. Once
    /// the vehicle is dead the tint is no longer updated and keeps its last value.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_MedKit/#img_MedKitIcon")] public Icon medKitIcon = null!;
    /// <summary>
    /// Follows _isShowCrew, which needs at least one crew member who can be substituted or
    /// reverted. Turning it on closes the repair list.
    /// </summary>
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_MedKit/#obj_MedKitActive")] public Control medKitActive = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_ModuleDamage/#btn_MedKit/#txt_MedKitShortKey")] public TextBlock medKitShortKey = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_SmokeEmit/#img_SmokeEmitReload")] public FilledImage smokeEmitReload = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_SmokeEmit/#txt_SmokeEmitLeftCount")] public TextBlock smokeEmitLeftCount = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_SmokeEmit/#txt_SmokeEmitShortKey")] public TextBlock smokeEmitShortKey = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireExtinguisher/#img_FireExtinguisherReload")] public FilledImage fireExtinguisherReload = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireExtinguisher/#txt_FireExtinguisherLeftCount")] public TextBlock fireExtinguisherLeftCount = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireExtinguisher/#txt_FireExtinguisherShortKey")] public TextBlock fireExtinguisherShortKey = null!;
    [At("#trans_PixelMatch/#txt_WaterDrown")] public TextBlock waterDrown = null!;
    [At("#trans_PixelMatch/#obj_AmmoList")] public Control ammoList = null!;
    /// <summary>
    /// Each copy must be a Button whose content is a Control, with the parts AmmoFill, AmmoCount,
    /// AmmoImage and Key. Shells with a default count of 0 get no card, so counts of 20, 0 and 10
    /// give cards for shells 0 and 2, selected by keys 1 and 2. The button's Tag holds the shell
    /// ID, not the card position. As copies are pooled, the click handler is removed before it is
    /// added, or a reused card would load its shell twice.
    /// </summary>
    [At("#trans_PixelMatch/#obj_AmmoList/#obj_AmmoTemplate")] public TemplateSlot ammoTemplate = null!;

    // Commander and skills.
    [At("#trans_PixelMatch/Middle/#obj_CommanderCrewBar")] public Control commanderCrewBar = null!;
    [At("#trans_PixelMatch/Middle/#obj_SkillGroup")] public Control skillGroup = null!;
    [At("#trans_PixelMatch/Middle/#obj_CommanderCrewBar/Mask/#img_CommanderCrew")] public Icon commanderCrew = null!;
    [At("#trans_PixelMatch/Middle/#obj_SkillGroup/#obj_SkillTemplate")] public TemplateSlot skillTemplate = null!;

    // Touch controls.
    [At("#trans_PixelMatch/Middle/#obj_Android")] public Control android = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#slider_ZoomSlider")] public SliderField zoomSlider = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#slider_CamDistanceSlider")] public SliderField camDistanceSlider = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation")] public Control elevation = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_AttackMode")] public Button attackMode = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar")] public Control keyBoardBar = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_MoveJoystick")] public Joystick moveJoystick = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_OpenFireCross")] public PressUIController openFireCross = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_MultiFire")] public PressUIController multiFire = null!;
    /// <summary>
    /// Gets the class "g-waiting" on each update unless the gun on turn is both reloaded and within
    /// its firing range. fire02 receives the same state, so the two buttons do not track separate
    /// guns.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_Fire01")] public PressUIController fire01 = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_Fire02")] public PressUIController fire02 = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_BurstFire")] public PressUIController burstFire = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_CameraToggle")] public Button cameraToggle = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_CarControllerBar")] public Control carControllerBar = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_ToggleZoomType")] public Button toggleZoomType = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_SetSightDirection")] public Button setSightDirection = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation/#obj_GunElevate")] public UserSightBar gunElevate = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation/#obj_GunDepress")] public UserSightBar gunDepress = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation/#btn_GunReset")] public Button gunReset = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation/#input_GunElvateRatio")] public TextField gunElvateRatio = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation/#btn_ThermalVision")] public Button thermalVision = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_Elevation/#btn_AutoChangeFireAngle")] public Button autoChangeFireAngle = null!;
    /// <summary>
    /// Declared as a Control, so it has no Click event despite the btn_ in its path; clicks are
    /// handled on attackMode around it. The same goes for fireTargetActive, lockAimActive and
    /// autoAimActive.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_AttackMode/#btn_AttackModeActive")] public Control attackModeActive = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#obj_KeyRight")] public PressUIController keyRight = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#obj_KeyForward")] public PressUIController keyForward = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#obj_KeyBack")] public PressUIController keyBack = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#obj_KeyLeft")] public PressUIController keyLeft = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#btn_AddRPM")] public Button addRPM = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#btn_DownRPM")] public Button downRPM = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_KeyBoardBar/#txt_GearState")] public TextBlock gearState = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_Fire01/#txt_Fire01AmmoType")] public TextBlock fire01AmmoType = null!;
    /// <summary>
    /// Gets the same progress value as fire02ReloadFill. It stays at 1 when loading is complete,
    /// whereas the fill on the shell's card drops back to 0.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_Fire01/#img_Fire01ReloadFill")] public Ring fire01ReloadFill = null!;
    /// <summary>
    /// Sum over the guns that share a trigger and list the same shells in the same order, which is
    /// what lets one shell index serve them all. Two such guns holding 12 and 10 rounds show 22.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_Fire01/#txt_Fire01AmmoCount")] public TextBlock fire01AmmoCount = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_Fire02/#img_Fire02ReloadFill")] public Ring fire02ReloadFill = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_CarControllerBar/Turn")] public PositiveNegativeUIController turn = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_CarControllerBar/SteerWheel")] public SteerWheelUIController steerWheel = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_CarControllerBar/PowerBrake")] public PositiveNegativeUIController powerBrake = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#obj_CarControllerBar/#obj_Handbrake")] public PressUIController handbrake = null!;
    [At("#trans_PixelMatch/Middle/#obj_Android/#btn_SetSightDirection/#txt_SetSightDirectionShortKey")] public TextBlock setSightDirectionShortKey = null!;

    // Elements for special vehicles, menus, and further buttons.
    [At("#trans_PixelMatch/BottomInfo/#obj_FireEnergyBar")] public Control fireEnergyBar = null!;
    [At("#trans_PixelMatch/BottomInfo/#slider_MechFuel")] public Bar mechFuel = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireTarget")] public Button fireTarget = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_HydraulicBar")] public Control hydraulicBar = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_FireEnergyBar/#img_FireEnergy")] public Bar fireEnergy = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireTarget/#btn_FireTargetActive")] public Control fireTargetActive = null!;
    [At("#trans_PixelMatch/BottomInfo/#btn_FireTarget/#txt_FireTargetShortKey")] public TextBlock fireTargetShortKey = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_HydraulicBar/#obj_HydraulicElevate")] public PressUIController hydraulicElevate = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_HydraulicBar/#obj_HydraulicDepress")] public PressUIController hydraulicDepress = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_HydraulicBar/#txt_HydraulicShortKey")] public TextBlock hydraulicShortKey = null!;
    [At("#trans_PixelMatch/Middle/#btn_LockAim")] public Button lockAim = null!;
    [At("#trans_PixelMatch/Middle/#btn_AutoAim")] public Button autoAim = null!;
    /// <summary>
    /// Shown just for a magazine gun on mobile, and decided again whenever the main gun changes. It
    /// lies outside the android container, so hiding that container does not hide this button.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#btn_ReloadMega")] public Button reloadMega = null!;
    [At("#trans_PixelMatch/Middle/#btn_InBattleConfig")] public Button inBattleConfig = null!;
    /// <summary>
    /// This, attackModeNormalState and attackModeShortKey lie directly under Middle rather than
    /// inside the attackMode button, so their visibility has to be managed apart from the touch
    /// controls.
    /// </summary>
    [At("#trans_PixelMatch/Middle/#obj_AttackModeActiveState")] public Control attackModeActiveState = null!;
    [At("#trans_PixelMatch/Middle/#obj_AttackModeNormalState")] public Control attackModeNormalState = null!;
    [At("#trans_PixelMatch/Middle/#txt_AttackModeShortKey")] public TextBlock attackModeShortKey = null!;
    [At("#trans_PixelMatch/Middle/#btn_FollowBullet")] public Button followBullet = null!;
    [At("#trans_PixelMatch/Middle/#obj_FireBtnGroup")] public StackPanel fireBtnGroup = null!;
    [At("#trans_PixelMatch/Middle/#obj_ReloadGroup")] public Control reloadGroup = null!;
    [At("#trans_PixelMatch/Middle/#btn_LockAim/#btn_LockAimActive")] public Control lockAimActive = null!;
    [At("#trans_PixelMatch/Middle/#btn_LockAim/#txt_LockAimKey")] public TextBlock lockAimKey = null!;
    [At("#trans_PixelMatch/Middle/#btn_AutoAim/#btn_AutoAimActive")] public Control autoAimActive = null!;
    [At("#trans_PixelMatch/Middle/#btn_AutoAim/#txt_AutoAimKey")] public TextBlock autoAimKey = null!;
    [At("#trans_PixelMatch/Middle/#btn_FollowBullet/#txt_FollowBulletShortKey")] public TextBlock followBulletShortKey = null!;
    [At("#trans_PixelMatch/Middle/#obj_FireBtnGroup/#btn_FireBtnTemplate")] public TemplateSlot fireBtnTemplate = null!;
    [At("#trans_PixelMatch/Middle/#obj_ReloadGroup/#obj_ReloadTemplate")] public TemplateSlot reloadTemplate = null!;
    [At("#trans_PixelMatch/#obj_Spg")] public Control spg = null!;
    /// <summary>
    /// A Button that contains three further Buttons. Click bubbles in Avalonia, so a handler here
    /// can also receive clicks on fireRepair, turretRepair and moveRepair unless they are marked as
    /// handled; check the event source before acting on it.
    /// </summary>
    [At("#trans_PixelMatch/#btn_ModuleList")] public Button moduleList = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_TrailerBar")] public Control trailerBar = null!;
    /// <summary>
    /// The pie menu and its joystick are siblings, so hiding one leaves the other visible. The
    /// shortcut label belongs to the joystick and disappears with that. mainFire and
    /// mainFireJoystick are arranged alike.
    /// </summary>
    [At("#trans_PixelMatch/#pie_Action")] public PieMenu action = null!;
    [At("#trans_PixelMatch/#obj_ActionJoystick")] public Joystick actionJoystick = null!;
    [At("#trans_PixelMatch/#pie_MainFire")] public PieMenu mainFire = null!;
    [At("#trans_PixelMatch/#obj_MainFireJoystick")] public Joystick mainFireJoystick = null!;
    [At("#trans_PixelMatch/#obj_Spg/#obj_SpgObstaclesWarning")] public Control spgObstaclesWarning = null!;
    [At("#trans_PixelMatch/#obj_Spg/#obj_SpgMobileActionBar")] public Control spgMobileActionBar = null!;
    [At("#trans_PixelMatch/#obj_Spg/#obj_SpgDesktopActionBar")] public Control spgDesktopActionBar = null!;
    /// <summary>
    /// Exists in the mobile action bar alone, so it is out of reach whenever that bar or the
    /// surrounding spg element is hidden.
    /// </summary>
    [At("#trans_PixelMatch/#obj_Spg/#obj_SpgMobileActionBar/#btn_SpgOpenSight")] public Button spgOpenSight = null!;
    [At("#trans_PixelMatch/#btn_ModuleList/#btn_FireRepair")] public Button fireRepair = null!;
    [At("#trans_PixelMatch/#btn_ModuleList/#btn_TurretRepair")] public Button turretRepair = null!;
    [At("#trans_PixelMatch/#btn_ModuleList/#btn_MoveRepair")] public Button moveRepair = null!;
    [At("#trans_PixelMatch/#btn_ModuleList/#btn_FireRepair/#txt_RepairFireShortKey")] public TextBlock repairFireShortKey = null!;
    [At("#trans_PixelMatch/#btn_ModuleList/#btn_TurretRepair/#txt_RepairTurretShortKey")] public TextBlock repairTurretShortKey = null!;
    [At("#trans_PixelMatch/#btn_ModuleList/#btn_MoveRepair/#txt_RepairMoveShortKey")] public TextBlock repairMoveShortKey = null!;
    [At("#trans_PixelMatch/BottomInfo/#obj_TrailerBar/#obj_TrailerTemplate")] public TemplateSlot trailerTemplate = null!;
    [At("#trans_PixelMatch/#obj_ActionJoystick/#txt_ActionShortKey")] public TextBlock actionShortKey = null!;
    [At("#trans_PixelMatch/#obj_MainFireJoystick/#txt_MainFireToggleShortKey")] public TextBlock mainFireToggleShortKey = null!;
    [At("#trans_PixelMatch/#obj_MainFireJoystick/#txt_MainFireIndex")] public TextBlock mainFireIndex = null!;
}
