import { Notice } from "#app/widgets/Notice";
import { AccessHeading, AccessLayout } from "../layout/AccessLayout";

/** In the place of the sign-in form where the browser keeps back the encryption that signing in needs. */
export function InsecureAddress() {
  return (
    <AccessLayout>
      <AccessHeading title="Zelto">Por esta dirección no se puede entrar</AccessHeading>
      <Notice variant="warning">
        {location.host} no cifra lo que escribes. Abre Zelto por su dirección que empieza con
        https://.
      </Notice>
      <p>
        ¿No la conoces? Pregúntale a quien instaló Zelto: el README explica cómo se pone una, con un
        ejemplo.
      </p>
    </AccessLayout>
  );
}
