using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.Vehicle.Crew;

/// <summary>Shortcuts for tests of a vehicle's commander.</summary>
internal static class HatchField
{
    extension(VehicleInitSystem tank)
    {
        public VehicleCrewAttachment Crew => tank.Entity!.Get<VehicleCrewAttachment>()!;
        public VehicleHatchManagementAttachment Hatches => tank.Entity!.Get<VehicleHatchManagementAttachment>()!;
        public VehicleHatchAttachment Hatch => tank.Hatches.hatches[0];
        public float LidAngle => MathF.Abs(Turn.Between(tank.Hatch.activeParts[0].activePartTransform!.Up, tank.Hatch.hatchTransform!.Up));

        /// <summary>Distance of the hands from their positions on the rim; the larger of the two.</summary>
        public float HandsOff => MathF.Max(
            Vector3.Distance(tank.Crew.Character!.GetHumanoidBone(HumanBone.LeftHand)!.Position, tank.Hatch.leftHandSlotTransform!.Position),
            Vector3.Distance(tank.Crew.Character!.GetHumanoidBone(HumanBone.RightHand)!.Position, tank.Hatch.rightHandSlotTransform!.Position));

        /// <summary>Height of the eyes above the rim.</summary>
        public float EyeHeight => tank.Crew.TryGetEyePosition(out Vector3 eyes) ? eyes.Y - tank.Hatch.leftHandSlotTransform!.Position.Y : float.NaN;

        /// <summary>Puts a commander with this model into the hatch, and waits until he stands.</summary>
        public CharacterMonoComponent Command(HeadlessGame game, string character = "falk")
        {
            tank.commanderCrewData.Set(new CrewData { guid = character, vrmCharacterGuid = character });
            game.RunUntil(() => tank.Crew.IsCharacterVisible() && tank.Crew.Character!.characterData!.guid == character, atMostSeconds: 10);
            game.Run(1.5f);
            return tank.Crew.Character!;
        }
    }
}
