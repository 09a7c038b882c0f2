// The names of what native actions have for each kind of value. All are here, used or not.
#pragma warning disable IDE0005
global using BlackboardIndexEntity = Framework.Actions.BlackboardIndex<Engine.Entities.Entity>;
global using BlackboardIndexEntityAbbr = Framework.Actions.BlackboardIndex<Framework.World.EntityAbbr>;
global using BlackboardIndexFloat = Framework.Actions.BlackboardIndex<float>;
global using BlackboardIndexFloat2 = Framework.Actions.BlackboardIndex<System.Numerics.Vector2>;
global using BlackboardIndexFloat3 = Framework.Actions.BlackboardIndex<System.Numerics.Vector3>;
global using BlackboardIndexFloat4 = Framework.Actions.BlackboardIndex<System.Numerics.Vector4>;
global using BlackboardIndexInt = Framework.Actions.BlackboardIndex<int>;
global using BlackboardIndexInt2 = Framework.Actions.BlackboardIndex<Engine.Maths.int2>;
global using BlackboardIndexInt3 = Framework.Actions.BlackboardIndex<Engine.Maths.int3>;
global using BlackboardIndexInt4 = Framework.Actions.BlackboardIndex<Engine.Maths.int4>;
global using BlackboardIndexTileRect = Framework.Actions.BlackboardIndex<Framework.World.TiledRect>;
global using SetBlackboardFloat2Action = Framework.Actions.SetBlackboardAction<System.Numerics.Vector2>;
global using SetBlackboardFloat3Action = Framework.Actions.SetBlackboardAction<System.Numerics.Vector3>;
global using SetBlackboardFloat4Action = Framework.Actions.SetBlackboardAction<System.Numerics.Vector4>;
global using SetBlackboardFloatAction = Framework.Actions.SetBlackboardAction<float>;
global using SetBlackboardIntAction = Framework.Actions.SetBlackboardAction<int>;
global using VariableInfoFloat = Framework.Actions.VariableInfo<float>;
global using VariableInfoInt = Framework.Actions.VariableInfo<int>;
global using VariableInfoQuaternion = Framework.Actions.VariableInfo<System.Numerics.Quaternion>;
global using VariableInfoVector2 = Framework.Actions.VariableInfo<System.Numerics.Vector2>;
global using VariableInfoVector3 = Framework.Actions.VariableInfo<System.Numerics.Vector3>;
global using VariableInfoVector4 = Framework.Actions.VariableInfo<System.Numerics.Vector4>;
