/*
 * Lets a grip be edited by moving and turning handles in the world while a soldier holds the
 * weapon. Bind copies the weapon's grip into Config; the setters change only that copy, and Apply
 * writes it back to the weapon and passes it to the soldier's rig and weapon pivot. TryGetFrame
 * links the two spaces: the handle methods use it to convert between world poses and the offsets
 * and angles in Config. Since soldier or weapon can vanish between calls, methods that touch them
 * check IsBound first. NoteSaved records the state with which IsSaved compares.
 */
using System.Diagnostics.CodeAnalysis;
using System.Text.Json;

namespace Vantrel.Core.FPS;

public enum EArmyWeaponSlotHandle { RightHand = 0, RightElbow = 1, LeftHand = 2, LeftElbow = 3, Weapon = 4 }

/// <summary>
/// A working copy of how one soldier holds one weapon, as five handles in world space. Changes become visible by
/// <see cref="Apply"/>. The session does not own the soldier, who may be removed at any time.
/// </summary>
public sealed class ArmyWeaponSlotEditSession
{
    /// <summary>
    /// Longest offset, in world units, that SetHandlePosition gives the right hand.
    /// </summary>
    private const float MaxHandReach = 0.8f;

    private ArmyWeaponSlotSnapshot _saved;

    /// <summary>
    /// Copies the options of the saved grips, so that both write fields and names alike, and adds
    /// only the indentation.
    /// </summary>
    private static readonly JsonSerializerOptions Readable = new(ArmyWeaponSlotOverrideManager.Format) { WriteIndented = true };

    public ArmyWeaponSlotConfig Config { get; } = new();
    public ArmyWeapon? Weapon { get; private set; }
    public ArmyComponentContainer? Container { get; private set; }

    /// <summary>Whether the soldier still has the weapon. Weapons are pooled: one that he has returned is no longer his.</summary>
    [MemberNotNullWhen(true, nameof(Weapon), nameof(Container))]
    public bool IsBound => Weapon is not null && Container is { IsGone: false } && Array.IndexOf(Container.weapons, Weapon) >= 0 && !Weapon.weaponModel.IsGone;

    /// <summary>
    /// Without a bound weapon there is nothing to lose, so this is true. Otherwise each vector may
    /// differ from the noted one by just under 0.00001, which absorbs rounding.
    /// </summary>
    public bool IsSaved => !IsBound || Snapshot().Equals(_saved);

    public string WeaponName => IsBound ? Weapon.weaponData.prettyInternalWeaponName : "";
    public string WeaponGuid => IsBound ? Weapon.weaponData.itemGUID : "";
    public string CharacterGuid => IsBound ? Weapon.armyInitSystem?.soliderInfo?.vrmCharacterGuid ?? "" : "";

    public static bool HasRotation(EArmyWeaponSlotHandle handle) => handle is EArmyWeaponSlotHandle.RightHand or EArmyWeaponSlotHandle.LeftHand;

    /// <summary>
    /// Copies the seven vectors but not the names of the weapon's points, which LoadFromWeapon
    /// copies separately.
    /// </summary>
    public static void CopyTuned(ArmyWeaponSlotConfig from, ArmyWeaponSlotConfig to) => ArmyWeaponSlotSnapshot.Capture(from).ApplyTo(to);

    public void Bind(ArmyComponentContainer container, ArmyWeapon weapon)
    {
        (Container, Weapon) = (container, weapon);
        // Load before noting the state, so that a newly bound grip counts as saved. If the weapon
        // has no slotConfig, Config keeps its earlier values.
        LoadFromWeapon();
        NoteSaved();
    }

    public void NoteSaved() => _saved = Snapshot();

    public void Unbind() => (Container, Weapon) = (null, null);

    public void LoadFromWeapon()
    {
        if (!IsBound || Weapon.slotConfig is not { } held)
            return;

        CopyTuned(held, Config);
        (Config.muzzleFlashPath, Config.fireEffectPath) = (held.muzzleFlashPath, held.fireEffectPath);
        (Config.shellEjectPath, Config.magazinePath) = (held.shellEjectPath, held.magazinePath);
    }

    public Vector3 GetOffset(EArmyWeaponSlotHandle handle) => Enum.IsDefined(handle) ? OffsetOf(handle) : Vector3.Zero;

    public void SetOffset(EArmyWeaponSlotHandle handle, Vector3 offset)
    {
        // Without this check, an undefined handle would change the weapon's offset, which is the
        // default case of OffsetOf.
        if (Enum.IsDefined(handle))
            OffsetOf(handle) = offset;
    }

    public Vector3 GetEuler(EArmyWeaponSlotHandle handle) => HasRotation(handle) ? EulerOf(handle) : Vector3.Zero;

    public void SetEuler(EArmyWeaponSlotHandle handle, Vector3 degrees)
    {
        // Elbows and the weapon have no angles of their own. EulerOf would give them those of the
        // left hand.
        if (HasRotation(handle))
            EulerOf(handle) = degrees;
    }

    public ArmyWeaponSlotSnapshot Snapshot() => ArmyWeaponSlotSnapshot.Capture(Config);

    /// <summary>The weapon's own values, before anything that the player has saved.</summary>
    public ArmyWeaponSlotSnapshot ShippedSnapshot() => IsBound ? ArmyWeaponSlotSnapshot.Capture(ArmyWeaponSlotConfig.Resolve(Weapon.weaponData.tpSlotConfig)) : default;

    /// <summary>
    /// Without a bound weapon, the values still reach Config, but Apply does nothing.
    /// </summary>
    public void Restore(ArmyWeaponSlotSnapshot snapshot)
    {
        snapshot.ApplyTo(Config);
        Apply();
    }

    public void ResetToData()
    {
        // ShippedSnapshot is all zeros without a weapon and would wipe Config. The reset leaves
        // the saved state alone, so IsSaved may turn false.
        if (IsBound)
            Restore(ShippedSnapshot());
    }

    public void Apply()
    {
        if (!IsBound || Weapon.slotConfig is not { } held)
            return;

        // Copies into the weapon's own config object instead of replacing it, so Config remains a
        // separate copy that can be edited further before the next Apply.
        CopyTuned(Config, held);
        Container.rigIKController.ApplySlotConfig(held);
        Container.weaponPivotController.SetWeaponConfig(held);
    }

    /// <summary>
    /// Subtracts the base grip that Resolve adds: a leftHandTargetEuler.X of 355 becomes 355 -
    /// 350.97 = 4.03.
    /// </summary>
    public ArmyWeaponSlotConfig ExtractDelta() => ArmyWeaponSlotConfig.ExtractDelta(Config);

    /// <summary>The grip as JSON, in the form in which a weapon's data hold it.</summary>
    public string ToDeltaJson() => JsonSerializer.Serialize(ExtractDelta(), Readable);

    /// <summary>The frame in world space to which a handle's values are relative.</summary>
    public bool TryGetFrame(EArmyWeaponSlotHandle handle, out Vector3 refPos, out Quaternion refRot)
    {
        (refPos, refRot) = (Vector3.Zero, Quaternion.Identity);
        if (!IsBound || !Enum.IsDefined(handle))
            return false;

        // The left arm's values are in the weapon's axes, so the weapon model's pose is the frame
        // as it stands.
        if (handle is EArmyWeaponSlotHandle.LeftHand or EArmyWeaponSlotHandle.LeftElbow)
        {
            (refPos, refRot) = (Weapon.weaponModel.Transform.Position, Weapon.weaponModel.Transform.Rotation);
            return true;
        }

        // The right elbow is measured from the upper arm, the right hand and the weapon from the
        // hand bone. The weapon's offset is relative to the hand as it is now, so nothing is
        // subtracted for it.
        HumanoidBoneFrame frame = handle == EArmyWeaponSlotHandle.RightElbow ? Container.rigIKController.RightUpperArmFrame : Container.rigIKController.RightHandFrame;
        if (frame.Bone is not { } bone)
            return false;

        (refPos, refRot) = (bone.Position, frame.CanonicalRotation);
        if (handle == EArmyWeaponSlotHandle.RightHand)
        {
            // The hand is already at its offset, so the offset is subtracted.
            refRot *= Quaternion.Conjugate(Turn.Euler(Config.rightHandTargetEuler));
            // Needs the rotation from the line before, without the grip's own turn. With no turn,
            // a hand at X = 1 and an offset of 0.1 give a frame at X = 0.9. This holds only while
            // the hand shows the values in Config, so changes need an Apply first.
            refPos -= Vector3.Transform(Config.rightHandTargetOffset, refRot);
        }

        return true;
    }

    public bool TryGetHandlePose(EArmyWeaponSlotHandle handle, out Vector3 position, out Quaternion rotation)
    {
        if (!TryGetFrame(handle, out position, out rotation))
            return false;

        // For the right hand, this adds back what TryGetFrame subtracted and so yields the bone's
        // actual position.
        position += Vector3.Transform(GetOffset(handle), rotation);
        rotation *= Turn.Euler(GetEuler(handle));
        return true;
    }

    public void SetHandlePosition(EArmyWeaponSlotHandle handle, Vector3 worldPosition)
    {
        if (!TryGetFrame(handle, out Vector3 refPos, out Quaternion refRot))
            return;

        // The right hand's frame is computed from the hand itself. Beyond its reach, the offset would grow with every frame.
        Vector3 offset = Vector3.Transform(worldPosition - refPos, Quaternion.Conjugate(refRot));
        // Shortens the offset but keeps its direction: (1.2, 0, 0) becomes (0.8, 0, 0).
        SetOffset(handle, handle == EArmyWeaponSlotHandle.RightHand && offset.Length() > MaxHandReach ? Vector3.Normalize(offset) * MaxHandReach : offset);
    }

    public void SetHandleRotation(EArmyWeaponSlotHandle handle, Quaternion worldRotation)
    {
        if (!TryGetFrame(handle, out _, out Quaternion refRot))
            return;

        // Angles relative to the frame, brought into the range from 0 to 360 like those of the
        // base grip: -40 becomes 320, and 370 becomes 10.
        Vector3 angles = Turn.Angles(Quaternion.Conjugate(refRot) * worldRotation) + new Vector3(360);
        SetEuler(handle, new Vector3(angles.X % 360, angles.Y % 360, angles.Z % 360));
    }

    /// <summary>
    /// Returns a reference into Config, so that assigning to the result changes the grip itself.
    /// Callers check HasRotation first, as anything but the right hand yields the left.
    /// </summary>
    private ref Vector3 EulerOf(EArmyWeaponSlotHandle hand) => ref hand == EArmyWeaponSlotHandle.RightHand ? ref Config.rightHandTargetEuler : ref Config.leftHandTargetEuler;

    private ref Vector3 OffsetOf(EArmyWeaponSlotHandle handle)
    {
        switch (handle)
        {
            case EArmyWeaponSlotHandle.RightHand: return ref Config.rightHandTargetOffset;
            case EArmyWeaponSlotHandle.RightElbow: return ref Config.rightElbowHintOffset;
            case EArmyWeaponSlotHandle.LeftHand: return ref Config.leftHandTargetOffset;
            case EArmyWeaponSlotHandle.LeftElbow: return ref Config.leftElbowHintOffset;
            default: return ref Config.weaponPositionOffset;
        }
    }
}
